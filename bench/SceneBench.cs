using System.Diagnostics;
using System.Text;

namespace Velmira.Bench;

/// <summary>
/// Measures how fast a scene is parsed, replaced, cloned and updated while idle. The scene has 1,000 objects with four
/// components each.
/// </summary>
static class SceneBench
{
    const int ObjectCount = 1000;
    const int IdleFrames = 3000;
    const int Repeats = 10;

    internal static void Run()
    {
        using var host = new TestHost();
        byte[] file = Encoding.UTF8.GetBytes(CreateSceneXml());
        SceneBlueprint plan = null!;
        SceneObject root = new("first");

        Measure("scene_read", () => plan = SceneBlueprint.Read("Bench.xml", file));

        Measure("scene_change", () =>
        {
            root.End();
            World.RunStepsAfterDrawing();
            root = new SceneBuilder(plan).Build()[0];
            root.AddToScene(Scenes.Current);
            host.RunFrames();
        });

        Measure("scene_copy", () => root.Clone().End());

        long start = Stopwatch.GetTimestamp();
        host.RunFrames(IdleFrames);
        double seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
        Program.Print("idle_speed", IdleFrames * Clock.FrameLength / seconds, "times real time");
    }

    /// <summary>
    /// Runs a step several times. Prints the duration of the first run, which is what players experience, and of the
    /// fastest one.
    /// </summary>
    static void Measure(string name, Action step)
    {
        double best = double.MaxValue;
        for (int i = 0; i <= Repeats; i++)
        {
            long start = Stopwatch.GetTimestamp();
            step();
            double time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            best = Math.Min(best, time);

            if (i == 0)
                Program.Print($"{name}_first", time, "ms");
        }

        Program.Print(name, best, "ms");
    }

    static string CreateSceneXml()
    {
        var text = new StringBuilder("""<Object Name="Root"><UiCamera/>""");
        for (int i = 0; i < ObjectCount; i++)
        {
            text.Append($"""
                <Object Name="o{i}" Pos="{i % 600} {i / 2}">
                  <Sprite Atlas="Atlas/Common" SpriteName="ico_star" Width="50" Height="50" Depth="{i % 5}"/>
                  <Collider/>
                  <Button Click="TweenAlpha.PlayForward"/>
                  <TweenAlpha Enabled="false" From="0" To="1" Duration="0.3"/>
                </Object>
                """);
        }

        return text.Append("</Object>").ToString();
    }
}
