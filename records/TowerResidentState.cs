namespace net;

/// <summary>Values of <see cref="TowerCharacterInfo.state"/>. Residents can be liked once a day.</summary>
public static class TowerResidentState
{
    public const int CanBeLiked = 1, Liked = 2, GuestCanBeLiked = 3, GuestLiked = 4;
}
