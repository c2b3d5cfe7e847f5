using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class MotionTests : IDisposable
{
    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Move_takes_the_given_frames_without_its_pause()
    {
        var move = new SceneObject("Card").Add<kx_ObjectMove>();

        move.Move(new Vector3(10, 0, 0), frame: 20);
        host.RunFrames(19);
        Assert.Equal(9.5f, move.Self.Position.X, 0.001f);

        move.Stop();
        host.RunFrames(5);
        Assert.True(move.IsBusy());

        move.Restart();
        host.RunFrames();
        Assert.Equal(new Vector3(10, 0, 0), move.Self.Position);
        Assert.False(move.IsBusy());
    }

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
    public void Object_returns_to_its_first_position()
    {
        const int DefaultFrames = 15;
        var move = new SceneObject("Card").Add<kx_ObjectMove>();
        host.RunFrames();
        move.Self.Position = new Vector3(10, 0, 0);

        move.MoveReturn();
        host.RunFrames(DefaultFrames);

        Assert.Equal(Vector3.Zero, move.Self.Position);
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
        Assert.True(platform.IsPlay());

        host.RunFrames(WaitFrames + 1);
        Assert.Equal(119, platform.Self.Position.X, 0.5f);
        Assert.True(platform.IsMoveReturn());
        Assert.False(platform.IsPlay());

        host.RunFrames(MoveFrames);
        Assert.Equal(0, platform.Self.Position.X);
        Assert.False(platform.IsBusy());
    }

    [Fact]
    public void Path_is_followed_point_by_point_and_can_be_paused()
    {
        Vector3 firstPoint = new(60, 0, 0), lastPoint = new(60, 60, 0);
        var path = CreateWithMover<kx_MoveStraightPath>();
        path.m_path = [firstPoint, lastPoint];
        path.m_move_frame = path.m_interval_farme = 30;
        path.m_loop = false;

        host.RunFrames(45);
        Assert.Equal(firstPoint, path.Self.Position);

        path.Stop();
        host.RunFrames(100);
        path.Restart();
        host.RunFrames(50);
        Assert.Equal(lastPoint, path.Self.Position);

        host.RunFrames(30);
        const int UnknownPoint = -1;
        path.StartPath(UnknownPoint, sec_rev: 0);
        Assert.False(path.IsBusy());
    }

    [Fact]
    public void Platform_waits_for_a_rider_and_carries_it_until_it_falls_off()
    {
        var platform = CreateWithMover<kx_MoveStraight>();
        platform.Self.Add<Collider>().Size = new(100, 20);
        platform.m_aim_pos = new Vector3(120, 60, 0);
        platform.m_play_start = false;
        platform.m_loop = true;
        platform.Restart();
        host.RunFrames(30);
        Assert.False(platform.IsMoving());

        var rider = new SceneObject("Rider") { Position = new Vector3(20, 100, 0) }.Add<Rider>();
        rider.Self.Add<Collider>().Size = new(20, 40);
        host.RunFrames(60);
        var landingPosition = new Vector3(20, (20 + 40) / 2, 0);
        Assert.Equal(landingPosition, rider.Self.Position);

        host.RunFrames(150);
        var carriedPosition = landingPosition + platform.m_aim_pos;
        Assert.Equal(carriedPosition.X, rider.Self.Position.X, 1.5f);
        Assert.Equal(carriedPosition.Y, rider.Self.Position.Y, 0.01f);

        var offPlatform = new Vector3(100, 0, 0);
        rider.Self.Position += offPlatform;
        host.RunFrames(60);
        Assert.True(rider.Self.Position.Y < -100);
    }

    static T CreateWithMover<T>() where T : Component, new()
    {
        var platform = new SceneObject("Platform");
        platform.Add<kx_ObjectMove>();
        return platform.Add<T>();
    }
}
