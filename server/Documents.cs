/*
 * Maps the GET routes for the configuration, content files and information pages, and writes their
 * responses. Map runs before the web host starts and ties each route to a delegate. File routes go
 * through ServeFiles, which looks the path up in ContentFiles and hands the result to Send, where
 * null becomes a 404. Information builds its own pages but shares SendNotFound.
 */
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

namespace Velmira.Server;

/// <summary>Serves the configuration, bundles, scenarios and pages.</summary>
static class Documents
{
    public static void Map(IEndpointRouteBuilder web, ContentFiles content, Func<MasterData> tables)
    {
        web.MapGet("/web/config/config_android.json", (RequestDelegate)SendConfiguration);
        // ServeFiles reads only the file value, so the version has to be an integer but doesn't
        // change the result: versions 1 and 2 of the same path return the same file.
        web.MapGet("/bundles/{version:int}/Android/{**file}", ServeFiles(content, "Bundles"));
        web.MapGet("/scenario/{version:int}/{**file}", ServeFiles(content, "Scenario"));
        web.MapGet("/pages/{**file}", ServeFiles(content, "Pages"));
        // Calls tables() for each request, so the pages follow the clock instead of keeping the
        // tables from startup.
        web.MapGet("/information/{page}", (RequestDelegate)(http => Information.Send(http, content, tables())));
    }

    static Task SendConfiguration(HttpContext http)
    {
        // Return the address that this request was sent to, because the game may use any address of this machine.
        string host = $"{http.Request.Scheme}://{http.Request.Host}";
        // The paths after the host must match the route prefixes in Map. Change both together.
        var document = new JsonObject
        {
            ["service"] = "ok",
            ["servers"] = new JsonArray(new JsonObject
            {
                ["environment"] = "prd", ["version"] = vosk.Define.requestConfigVersion_iOS, ["url"] = host, ["webUrl"] = host + "/pages",
                ["abUrl"] = host + "/bundles", ["scenarioUrl"] = host + "/scenario",
            }),
            ["title"] = "", ["message"] = "", ["appDlUrl"] = "", ["appReviewUrl"] = "",
        };

        http.Response.ContentType = "application/json";
        return http.Response.WriteAsync(document.ToJsonString());
    }

    /// <summary>Sends the current time in microseconds since 1970.</summary>
    public static Task SendTime(HttpContext http, DateTimeOffset now)
    {
        // A tick is 100 ns, so one second is 10,000,000 ticks and gives 1,000,000 here. The
        // division drops any remainder.
        long microseconds = (now - DateTimeOffset.UnixEpoch).Ticks / TimeSpan.TicksPerMicrosecond;
        http.Response.ContentType = "text/html";
        return http.Response.WriteAsync($"<timestamp time=\"{microseconds}\" delay=\"0\"/>");
    }

    static RequestDelegate ServeFiles(ContentFiles content, string subfolder) =>
        http => Send(http, content.Find(subfolder, (string)http.Request.RouteValues["file"]!));

    public static Task Send(HttpContext http, string? file)
    {
        if (file == null)
            return SendNotFound(http);

        // The extension includes the dot and its case matters, so a file ending in .PNG is sent as
        // application/octet-stream.
        http.Response.ContentType = Path.GetExtension(file) switch
        {
            ".html" => "text/html; charset=utf-8",
            ".css" => "text/css",
            ".txt" => "text/plain; charset=utf-8",
            ".png" => "image/png",
            _ => "application/octet-stream",
        };

        return http.Response.SendFileAsync(file);
    }

    public static Task SendNotFound(HttpContext http)
    {
        http.Response.StatusCode = StatusCodes.Status404NotFound;
        return Task.CompletedTask;
    }
}
