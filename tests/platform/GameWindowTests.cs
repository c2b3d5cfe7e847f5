namespace Velmira.Tests;

public class GameWindowTests
{
    [Fact]
    public void The_image_fills_the_window_in_one_direction_and_has_no_empty_rows()
    {
        const int LongSide = 5000;
        for (int size = 1; size < 2400; size++)
        {
            var inWideWindow = GameWindow.FitInto(LongSide, size);
            var inTallWindow = GameWindow.FitInto(size, LongSide);

            Assert.Equal(size, inWideWindow.Height);
            Assert.Equal(size, inTallWindow.Width);

            // If the area were taller than the image, some rows at its end would stay black.
            Assert.All([inWideWindow, inTallWindow], static area => Assert.True(
                area.Height * Screen.Width <= area.Width * Screen.Height, $"{area} has too many rows"));
        }
    }
}
