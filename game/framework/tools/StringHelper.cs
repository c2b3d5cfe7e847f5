using System.Text;

namespace kxpackage;

public static class StringHelper
{
    public static string Join(string separetor, params string[] strings) => string.Join(separetor, strings);

    /// <summary>Joins the parts of a URL with one slash between them.</summary>
    public static string JoinPath(params string[] paths)
    {
        var joined = new StringBuilder();
        for (int i = 0; i < paths.Length; i++)
        {
            string path = paths[i];
            bool isFirst = i == 0;
            bool isLast = i == paths.Length - 1;

            if (!isFirst && path.StartsWith('/'))
                path = path[1..];
            joined.Append(path);
            if (!isLast && !path.EndsWith('/'))
                joined.Append('/');
        }

        return joined.ToString();
    }

    public static bool IsEmpty(string? src) => string.IsNullOrEmpty(src);
}
