namespace Velmira.Tests;

public class GameWindowTests
{
    [Fact]
    public void The_image_fills_the_window_in_one_direction_and_has_no_empty_rows()
    {
        const int Room = 5000;
        for (int size = 1; size < 2400; size++)
        {
            var high = GameWindow.FitInto(Room, size);
            var wide = GameWindow.FitInto(size, Room);
            Assert.Equal((size, size), (high.Height, wide.Width));
            Assert.All([high, wide], static picture => Assert.True(
                picture.Height * Screen.Width <= picture.Width * Screen.Height, $"{picture} has too many rows"));
        }
    }
}
