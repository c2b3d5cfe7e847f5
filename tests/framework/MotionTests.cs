using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class MotionTests : IDisposable
{
    const int PlatformWidth = 100, PlatformHeight = 20;

    /// <summary>Riders land slightly to the right of the platform's center.</summary>
    const int RiderStartX = 20;

    const int RiderHeight = 40;

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Move_takes_the_given_frames()
    {
        var target = new Vector3(10, 0, 0);
        var move = new SceneObject("Card").Add<kx_ObjectMove>();

        move.Move(target, frame: 20);

        host.RunFrames(19);
        Assert.Equal(9.5f, move.Self.Position.X, 0.001f);
        Assert.True(move.IsBusy());

        host.RunFrames();
        Assert.Equal(target, move.Self.Position);
        Assert.False(move.IsBusy());
    }

    [Fact]
    public void Stopped_move_continues_when_it_is_restarted()
    {
        var target = new Vector3(10, 0, 0);
        var move = new SceneObject("Card").Add<kx_ObjectMove>();
        move.Move(target, frame: 20);
        host.RunFrames(19);

        move.Stop();
        host.RunFrames(5);
        Assert.NotEqual(target, move.Self.Position);
        Assert.True(move.IsBusy());

        move.Restart();
        host.RunFrames();
        Assert.Equal(target, move.Self.Position);
    }

    /// <summary>A move is too slow if it covers less than a hundredth of a unit per frame.</summary>
    [Theory]
    [InlineData(0.1f, 15)]
    [InlineData(100, 0)]
    public void Very_slow_move_and_move_with_zero_frames_end_immediately(float distance, int frames)
    {
        var move = new SceneObject("Card").Add<kx_ObjectMove>();
        var target = new Vector3(distance, 0, 0);

        move.Move(target, frames);

        Assert.Equal(target, move.Self.Position);
        Assert.False(move.IsBusy());
    }

    [Fact]
    public void Object_returns_to_its_initial_position()
    {
        const int DefaultFrames = 15;
        var initialPosition = new Vector3(5, 0, 0);
        var move = new SceneObject("Card") { Position = initialPosition }.Add<kx_ObjectMove>();
        // The position in the first frame is the initial one.
        host.RunFrames();
        move.Self.Position = new Vector3(10, 0, 0);

        move.MoveReturn();
        host.RunFrames(DefaultFrames);

        Assert.Equal(initialPosition, move.Self.Position);
    }

    [Theory]
    [InlineData(90)]
    [InlineData(60)]
    [InlineData(12)]
    public void Decelerating_move_reaches_its_target_in_the_given_frames(int frames)
    {
        var move = new SceneObject("Mark").Add<kx_MoveAttenuation>();

        move.Play(new Vector2(100, 50), frames);
        Assert.Equal(frames, move.GetFrameRest(), 0.01f);

        // The object slows down, so it covers about 70% of the distance in the first half.
        host.RunFrames(frames / 2);
        Assert.InRange(move.Self.Position.X, 65, 75);

        host.RunFrames(frames / 2 - 1);
        Assert.True(move.IsPlay());

        host.RunFrames();
        Assert.False(move.IsPlay());
        Assert.Equal(new Vector3(100, 50, 0), move.Self.Position);
        Assert.Equal(frames, move.GetFrame(), 0.01f);
    }

    [Fact]
    public void Platform_moves_out_waits_and_returns()
    {
        const int MoveFrames = 120, WaitFrames = 180;
        var platform = CreateWithMover<kx_MoveStraight>();
        platform.m_aim_pos = new Vector3(120, 0, 0);

        // The platform starts to move in the second frame.
        host.RunFrames(1 + MoveFrames);
        Assert.Equal(120, platform.Self.Position.X);
        Assert.True(platform.IsPlay(), "The platform should still have to return.");

        // After the pause, the platform moves back by one unit per frame.
        host.RunFrames(WaitFrames + 1);
        Assert.Equal(119, platform.Self.Position.X, 0.5f);
        Assert.True(platform.IsMoveReturn());
        Assert.False(platform.IsPlay(), "The way back should be the last move.");

        host.RunFrames(MoveFrames);
        Assert.Equal(0, platform.Self.Position.X);
        Assert.False(platform.IsBusy());
    }

    [Fact]
    public void Path_is_followed_point_by_point()
    {
        const int MoveFrames = 30, PauseFrames = 30;
        Vector3 firstPoint = new(60, 0, 0), lastPoint = new(60, 60, 0);
        var path = CreatePath(MoveFrames, PauseFrames, firstPoint, lastPoint);

        host.RunFrames(MoveFrames + PauseFrames / 2);
        Assert.Equal(firstPoint, path.Self.Position);

        host.RunFrames(PauseFrames + MoveFrames);
        Assert.Equal(lastPoint, path.Self.Position);

        host.RunFrames(PauseFrames);
        Assert.False(path.IsBusy());
    }

    [Fact]
    public void Stopped_path_continues_when_it_is_restarted()
    {
        const int MoveFrames = 30, PauseFrames = 30;
        Vector3 firstPoint = new(60, 0, 0), lastPoint = new(60, 60, 0);
        var path = CreatePath(MoveFrames, PauseFrames, firstPoint, lastPoint);
        host.RunFrames(MoveFrames + PauseFrames / 2);

        path.Stop();
        host.RunFrames(100);
        Assert.Equal(firstPoint, path.Self.Position);

        // Half of the pause at the first point is left. The move starts in the frame after it.
        path.Restart();
        host.RunFrames(PauseFrames / 2 + 1 + MoveFrames);
        Assert.Equal(lastPoint, path.Self.Position);
    }

    [Fact]
    public void Move_to_an_unknown_point_of_a_path_is_ignored()
    {
        const int UnknownPoint = -1;
        var path = CreatePath(moveFrames: 30, pauseFrames: 0, new Vector3(60, 0, 0));
        host.RunFrames(40);
        Assert.False(path.IsBusy());

        path.StartPath(UnknownPoint, sec_rev: 0);

        Assert.False(path.IsBusy());
    }

    [Fact]
    public void Platform_waits_for_a_rider_and_carries_it_to_the_target()
    {
        var platform = CreatePlatformForRiders();
        host.RunFrames(30);
        Assert.False(platform.IsMoving());

        var rider = CreateRiderAbove(platform);
        host.RunFrames(60);
        var landingPosition = new Vector3(RiderStartX, (PlatformHeight + RiderHeight) / 2, 0);
        Assert.Equal(landingPosition, rider.Self.Position);

        // The platform departs within half a second, moves for two seconds, and then waits at the target.
        host.RunFrames(150);
        Assert.Equal(landingPosition + platform.m_aim_pos, rider.Self.Position);
    }

    [Fact]
    public void Rider_falls_when_it_leaves_its_platform()
    {
        var platform = CreatePlatformForRiders();
        var rider = CreateRiderAbove(platform);
        host.RunFrames(60);
        Assert.True(rider.Self.Position.Y > 0);

        rider.Self.Position += new Vector3(PlatformWidth, 0, 0);
        host.RunFrames(60);

        Assert.True(rider.Self.Position.Y < -100);
    }

    static T CreateWithMover<T>() where T : Component, new()
    {
        var platform = new SceneObject("Platform");
        platform.Add<kx_ObjectMove>();
        return platform.Add<T>();
    }

    /// <summary>Creates an object that moves from point to point once, with a pause at each point.</summary>
    static kx_MoveStraightPath CreatePath(int moveFrames, int pauseFrames, params Vector3[] points)
    {
        var path = CreateWithMover<kx_MoveStraightPath>();
        path.m_path = points;
        path.m_move_frame = moveFrames;
        path.m_interval_farme = pauseFrames;
        path.m_loop = false;
        return path;
    }

    /// <summary>Creates a platform that starts to move one second after a rider has landed on it.</summary>
    static kx_MoveStraight CreatePlatformForRiders()
    {
        var platform = CreateWithMover<kx_MoveStraight>();
        platform.Self.Add<Collider>().Size = new(PlatformWidth, PlatformHeight);
        platform.m_aim_pos = new Vector3(120, 60, 0);
        platform.m_play_start = false;
        platform.m_loop = true;
        platform.Restart();
        return platform;
    }

    static Rider CreateRiderAbove(kx_MoveStraight platform)
    {
        var rider = new SceneObject("Rider") { Position = platform.Self.Position + new Vector3(RiderStartX, 100, 0) }.Add<Rider>();
        rider.Self.Add<Collider>().Size = new(20, RiderHeight);
        return rider;
    }
}
