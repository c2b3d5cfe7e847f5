using Velmira.Packer;

namespace Velmira.Tests;

public sealed class JobRunnerTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-packer-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Only_changed_inputs_are_rebuilt_and_old_outputs_are_deleted()
    {
        string one = CreateSource("one.txt", "1"), two = CreateSource("two.txt", "2");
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
    public void A_deleted_output_folder_does_not_break_the_next_build()
    {
        var runner = new JobRunner(Path.Combine(folder, "out"));
        runner.Run([Job.Copy(CreateSource("one.txt", "1"), "sub/one.txt")]);
        runner.Finish();
        Directory.Delete(Path.Combine(folder, "out/sub"), recursive: true);
        Assert.Equal(0, Run());
    }

    [Fact]
    public void A_broken_image_is_reported_with_its_line()
    {
        string file = CreateSource("broken.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\">\n<rect</svg>");
        var error = Assert.Throws<ContentError>(() => SvgImage.Load(file));
        Assert.StartsWith($"{file}(2): error", error.Message);
    }

    [Theory]
    [InlineData("<svg")]
    [InlineData("")]
    [InlineData("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"0.5\" height=\"8\"/>")]
    public void A_broken_sprite_is_reported_with_its_own_file(string content)
    {
        string intact = CreateSource("a.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\"/>");
        string broken = CreateSource("b.svg", content);
        var atlas = AtlasPacker.CreateJob("Atlas", 1, usePalette: false, [intact, broken],
            () => ((string[])[intact, broken]).AsParallel().Select(static file => new AtlasPacker.Sprite(file, Packer.Canvas.Draw(SvgImage.Load(file), 1))));
        var errors = Assert.Throws<AggregateException>(() => new JobRunner(Path.Combine(folder, "out")).Run([atlas]));
        Assert.StartsWith($"{broken}(1): error", Assert.Single(errors.InnerExceptions).Message);
    }

    [Theory]
    [InlineData(4156)]
    [InlineData(5000)]
    public void A_sprite_that_is_too_wide_is_reported(int width)
    {
        string file = CreateSource("wide.svg", $"<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"{width}\" height=\"8\"/>");
        var atlas = AtlasPacker.CreateJob("Atlas", 1, usePalette: false, [file], () => [new("wide", Packer.Canvas.Draw(SvgImage.Load(file), 1))]);
        var errors = Assert.Throws<AggregateException>(() => new JobRunner(Path.Combine(folder, "out")).Run([atlas]));
        Assert.Contains("this atlas is too large", Assert.Single(errors.InnerExceptions).Message);
    }

    [Fact]
    public void Text_width_scales_with_the_font_size()
    {
        var textPainter = new TextPainter(Path.Combine(BuiltContent.Root, "artifacts/fonts/MPlusRounded1c-800.ttf"));
        Assert.Equal(textPainter.MeasureWidth("Live", 100), 100 * textPainter.MeasureWidth("Live", 1), 3f);
    }

    [Fact]
    public void Page_pictures_are_rendered_with_the_images_they_embed()
    {
        const string Svg = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"80\" height=\"40\">", Page = "<img src=\"/pages/pictures/";
        string embeddedImage = CreateSource("pictures/Icons/dot.svg", $"{Svg}<rect width=\"80\" height=\"40\" fill=\"#f00\"/></svg>");
        string pageImage = CreateSource("pictures/Pages/whole.svg", $"{Svg}<image href=\"../Icons/dot.svg\" width=\"80\" height=\"40\"/></svg>");
        CreateSource("pages/small.html", $"{Page}Pages/whole.png\" width=\"20\">");
        CreateSource("pages/large.html", $"{Page}Pages/whole.png\" width=\"60\">");
        var job = Assert.Single(new PagePictures(new SourceFolder(folder)).CreateJobs());
        Assert.Equal([pageImage, embeddedImage], job.Inputs.Select(Path.GetFullPath));
        job.Run([Path.Combine(folder, "whole.png")]);
        using var image = SkiaSharp.SKBitmap.Decode(Path.Combine(folder, "whole.png"));
        Assert.Equal((90, 45, SkiaSharp.SKColors.Red), (image.Width, image.Height, image.GetPixel(45, 20)));

        string page = CreateSource("pages/wrong.html", $"{Page}Pages/hole.png\" width=\"20\">");
        var error = Assert.Throws<ContentError>(() => new PagePictures(new SourceFolder(folder)).CreateJobs().ToArray());
        Assert.StartsWith($"{page}(1): error", error.Message);
    }

    string CreateSource(string name, string text)
    {
        string file = Path.GetFullPath(name, folder);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
        return file;
    }

    int Run(params string[] files)
    {
        var runner = new JobRunner(Path.Combine(folder, "out"));
        runner.Run(files.Select(f => Job.Copy(f, Path.GetFileName(f))));
        runner.Finish();
        return runner.JobsRun;
    }
}
