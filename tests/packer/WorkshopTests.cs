using Velmira.Packer;

namespace Velmira.Tests;

public sealed class WorkshopTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-packer-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Only_what_changed_is_made_again_and_what_lost_its_source_goes()
    {
        string one = Source("one.txt", "1"), two = Source("two.txt", "2");
        Assert.Equal(2, Run(one, two));
        Assert.Equal(0, Run(one, two));

        File.WriteAllText(two, "changed");
        Assert.Equal(1, Run(one, two));
        Assert.Equal("changed", File.ReadAllText(Path.Combine(folder, "out/two.txt")));

        Assert.Equal(0, Run(two));
        Assert.False(File.Exists(Path.Combine(folder, "out/one.txt")));

        File.Delete(Path.Combine(folder, "out/two.txt"));
        Assert.Equal(1, Run(two));
    }

    [Fact]
    public void A_broken_picture_is_named_with_its_line()
    {
        string file = Source("broken.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\">\n<rect</svg>");
        var fault = Assert.Throws<ContentError>(() => Drawing.Of(file));
        Assert.StartsWith($"{file}(2): error", fault.Message);
    }

    [Theory]
    [InlineData("<svg")]
    [InlineData("")]
    [InlineData("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"0.5\" height=\"8\"/>")]
    public void A_broken_sprite_is_named_and_not_the_first_of_its_atlas(string content)
    {
        string good = Source("a.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\"/>"), broken = Source("b.svg", content);
        var atlas = AtlasMaker.Make("Atlas", 1, figures: false, [good, broken],
            () => ((string[])[good, broken]).AsParallel().Select(static file => new AtlasMaker.Piece(file, Packer.Canvas.Draw(Drawing.Of(file), 1))));
        var faults = Assert.Throws<AggregateException>(() => new Workshop(Path.Combine(folder, "out")).Run([atlas]));
        Assert.StartsWith($"{broken}(1): error", Assert.Single(faults.InnerExceptions).Message);
    }

    [Fact]
    public void Words_keep_their_shape_at_every_size()
    {
        var letters = new Lettering(Path.Combine(BuiltContent.Root, "artifacts/fonts/MPlusRounded1c-800.ttf"));
        Assert.Equal(letters.Width("Live", 100), 100 * letters.Width("Live", 1), 3f);
    }

    [Fact]
    public void Pages_get_the_pictures_that_they_name_with_all_that_those_place()
    {
        const string Svg = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"80\" height=\"40\">", Page = "<img src=\"/pages/pictures/";
        string dot = Source("pictures/Icons/dot.svg", $"{Svg}<rect width=\"80\" height=\"40\" fill=\"#f00\"/></svg>");
        string whole = Source("pictures/Pages/whole.svg", $"{Svg}<image href=\"../Icons/dot.svg\" width=\"80\" height=\"40\"/></svg>");
        Source("pages/small.html", $"{Page}Pages/whole.png\" width=\"20\">");
        Source("pages/large.html", $"{Page}Pages/whole.png\" width=\"60\">");
        var job = Assert.Single(new PagePictures(new SourceFolder(folder)).Jobs());
        Assert.Equal([whole, dot], job.Inputs.Select(Path.GetFullPath));
        job.Make([Path.Combine(folder, "whole.png")]);
        using var picture = SkiaSharp.SKBitmap.Decode(Path.Combine(folder, "whole.png"));
        Assert.Equal((90, 45, SkiaSharp.SKColors.Red), (picture.Width, picture.Height, picture.GetPixel(45, 20)));

        string wrong = Source("pages/wrong.html", $"{Page}Pages/hole.png\" width=\"20\">");
        var fault = Assert.Throws<ContentError>(() => new PagePictures(new SourceFolder(folder)).Jobs().ToArray());
        Assert.StartsWith($"{wrong}(1): error", fault.Message);
    }

    string Source(string name, string text)
    {
        string file = Path.GetFullPath(name, folder);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
        return file;
    }

    int Run(params string[] files)
    {
        var workshop = new Workshop(Path.Combine(folder, "out"));
        workshop.Run(files.Select(f => Job.Copy(f, Path.GetFileName(f))));
        workshop.Finish();
        return workshop.Made;
    }
}
