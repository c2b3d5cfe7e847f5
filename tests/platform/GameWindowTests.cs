namespace Velmira.Tests;

public class GameWindowTests
{
    [Fact]
    public void The_image_fills_the_window_in_one_direction_and_has_no_empty_rows()
    {
        const int LongSide = 5000;
        // The image is less than twice as tall as it is wide, so it never fills the long side.
        for (int size = 1; size < LongSide / 2; size++)
        {
            var inWideWindow = GameWindow.FitInto(LongSide, size);
            var inTallWindow = GameWindow.FitInto(size, LongSide);

            Assert.Equal(size, inWideWindow.Height);
            Assert.Equal(size, inTallWindow.Width);

            // The image is scaled to the width of its area. If rounding made the area taller than the image, a row of
            // pixels would stay black.
            Assert.All([inWideWindow, inTallWindow], static area =>
            {
                double imageHeight = (double)area.Width * Screen.Height / Screen.Width;
                Assert.True(area.Height <= imageHeight, $"{area} is taller than the image ({imageHeight}).");
            });
        }
    }
}
