namespace Velmira.Tests.Shell;

/// <summary>Master tables for a test, loaded as the game does.</summary>
static class ShellTables
{
    /// <param name="tables">The answer's fields, such as <c>"masterTitle":[...]</c>.</param>
    public static void Load(TestHost host, string tables)
    {
        using var server = new SmallServer(_ => (200, $$"""{"statusCode":0,"time":0,{{tables}}}"""));
        string earlier = Settings.Host;
        Settings.Host = server.Address;
        bool there = false;
        WebMasterData.Instance.RequestGetList(() => there = true);
        host.Until(() => there);
        host.Frames(30);
        Settings.Host = earlier;
    }

    public static string Messages(params (int Number, string Text)[] texts) =>
        $"\"masterMessage\":[{string.Join(',', texts.Select(t => $$"""{"id":"msg_lb_{{t.Number:0000}}","message":"{{t.Text}}"}"""))}]";
}
