using SkiaSharp;
using Velmira.Packer;

namespace Velmira.Tests;

public sealed class JobRunnerTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-packer-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Only_changed_files_are_built_again()
    {
        string one = CreateSource("one.txt", "1"), two = CreateSource("two.txt", "2");

        int firstJobCount = Build(one, two);
        int unchangedJobCount = Build(one, two);
        File.WriteAllText(two, "changed");
        int changedJobCount = Build(one, two);

        Assert.Equal((2, 0, 1), (firstJobCount, unchangedJobCount, changedJobCount));
        Assert.Equal("changed", File.ReadAllText(GetOutput("two.txt")));
    }

    [Fact]
    public void The_output_of_a_removed_file_is_deleted()
    {
        string one = CreateSource("one.txt", "1"), two = CreateSource("two.txt", "2");
        Build(one, two);

        int jobCount = Build(two);

        Assert.Equal(0, jobCount);
        Assert.False(File.Exists(GetOutput("one.txt")), "one.txt still exists");
    }

    [Fact]
    public void A_missing_output_is_built_again()
    {
        string source = CreateSource("one.txt", "1");
        Build(source);
        File.Delete(GetOutput("one.txt"));

        int jobCount = Build(source);

        Assert.Equal(1, jobCount);
        Assert.True(File.Exists(GetOutput("one.txt")));
    }

    [Fact]
    public void A_deleted_output_folder_does_not_break_the_next_build()
    {
        var runner = new JobRunner(GetOutput(""));
        runner.Run([Job.Copy(CreateSource("one.txt", "1"), "sub/one.txt")]);
        runner.Finish();
        Directory.Delete(GetOutput("sub"), recursive: true);

        // This build has no sources, so it should delete the old output, but the folder is already gone.
        int jobCount = Build();

        Assert.Equal(0, jobCount);
    }

    [Fact]
    public void A_broken_image_is_reported_with_its_line()
    {
        string file = CreateSource("broken.svg", CreateSvg(8, 8, "\n<rect"));

        var error = Assert.Throws<ContentError>(() => SvgImage.Load(file));
        Assert.StartsWith($"{file}(2): error", error.Message);
    }

    [Theory]
    [InlineData("<svg")]
    [InlineData("")]
    [InlineData("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"0.5\" height=\"8\"/>")] // narrower than a pixel
    public void An_error_in_an_atlas_is_reported_for_the_broken_sprite(string brokenSvg)
    {
        string intact = CreateSource("a.svg", CreateSvg(8, 8)), broken = CreateSource("b.svg", brokenSvg);

        ContentError error = GetAtlasError(intact, broken);

        Assert.StartsWith($"{broken}(1): error", error.Message);
    }

    /// <summary>An atlas is at most 4096 pixels wide. Its width is a multiple of 64.</summary>
    [Theory]
    [InlineData(4096 + 64 - 2 * 2)] // with a padding of 2 pixels on both sides, exactly the next width
    [InlineData(5000)]
    public void A_sprite_that_is_too_wide_for_an_atlas_is_reported(int width)
    {
        ContentError error = GetAtlasError(CreateSource("wide.svg", CreateSvg(width, 8)));

        Assert.Contains("this atlas is too large", error.Message);
    }

    [Fact]
    public void Text_width_is_not_rounded_to_whole_pixels()
    {
        var textPainter = new TextPainter(Path.Combine(BuiltContent.Root, "artifacts/fonts/MPlusRounded1c-800.ttf"));

        float smallWidth = textPainter.MeasureWidth("Live", 1), largeWidth = textPainter.MeasureWidth("Live", 100);

        Assert.Equal(100 * smallWidth, largeWidth, tolerance: 3f);
    }

    [Fact]
    public void A_page_picture_includes_the_images_it_refers_to()
    {
        string dot = CreateSource("pictures/Icons/dot.svg", CreateSvg(80, 40, "<rect width=\"80\" height=\"40\" fill=\"#f00\"/>"));
        string picture = CreateSource("pictures/Pages/whole.svg", CreateSvg(80, 40, "<image href=\"../Icons/dot.svg\" width=\"80\" height=\"40\"/>"));
        CreatePage("page.html", "Pages/whole.png", width: 80);

        Job job = Assert.Single(CreatePagePictureJobs());
        using SKBitmap image = RunImageJob(job);

        Assert.Equal([picture, dot], job.Inputs.Select(Path.GetFullPath));
        Assert.Equal(SKColors.Red, image.GetPixel(image.Width / 2, image.Height / 2));
    }

    [Fact]
    public void A_picture_on_several_pages_is_rendered_for_the_largest_width()
    {
        CreateSource("pictures/Pages/whole.svg", CreateSvg(80, 40));
        CreatePage("small.html", "Pages/whole.png", width: 20);
        CreatePage("large.html", "Pages/whole.png", width: 60);

        using SKBitmap image = RunImageJob(Assert.Single(CreatePagePictureJobs()));

        const float PixelsPerUnit = 1.5f;
        Assert.Equal((60 * PixelsPerUnit, 30 * PixelsPerUnit), (image.Width, image.Height));
    }

    [Fact]
    public void A_missing_picture_is_reported_with_its_page()
    {
        string page = CreatePage("page.html", "Pages/missing.png", width: 20);

        var error = Assert.Throws<ContentError>(CreatePagePictureJobs);
        Assert.StartsWith($"{page}(1): error CONTENT: pictures/Pages/missing.svg not found", error.Message);
    }

    static string CreateSvg(int width, int height, string content = "") =>
        $"<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"{width}\" height=\"{height}\">{content}</svg>";

    string CreatePage(string name, string picture, int width) =>
        CreateSource($"pages/{name}", $"<img src=\"/pages/pictures/{picture}\" width=\"{width}\">");

    Job[] CreatePagePictureJobs() => [.. new PagePictures(new SourceFolder(folder)).CreateJobs()];

    SKBitmap RunImageJob(Job job)
    {
        string image = Path.Combine(folder, "image.png");
        job.Run([image]);
        return SKBitmap.Decode(image);
    }

    /// <summary>Packs the images into an atlas, which must fail with a single error.</summary>
    ContentError GetAtlasError(params string[] files)
    {
        Job atlas = AtlasPacker.CreateJob("Atlas", scale: 1, usePalette: false, files,
            () => files.AsParallel().Select(static file => new AtlasPacker.Sprite(file, Packer.Canvas.Draw(SvgImage.Load(file), 1))));
        var errors = Assert.Throws<AggregateException>(() => new JobRunner(GetOutput("")).Run([atlas]));
        return Assert.IsType<ContentError>(Assert.Single(errors.InnerExceptions));
    }

    string GetOutput(string name) => Path.Combine(folder, "out", name);

    string CreateSource(string name, string text)
    {
        string file = Path.GetFullPath(name, folder);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
        return file;
    }

    /// <summary>Copies the files to the output folder. Returns the number of files that weren't up to date.</summary>
    int Build(params string[] files)
    {
        var runner = new JobRunner(GetOutput(""));
        runner.Run(files.Select(static file => Job.Copy(file, Path.GetFileName(file))));
        runner.Finish();
        return runner.JobsRun;
    }
}
