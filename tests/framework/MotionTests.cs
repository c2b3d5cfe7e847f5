using System.Numerics;

namespace Velmira.Tests.Framework;

public class MotionTests
{
    [Fact]
    public void Move_reaches_its_target_in_the_given_frames()
    {
        using var host = new TestHost("TestSystem");
        var move = new SceneObject("Card").Add<kx_ObjectMove>();
        host.RunFrames();
        move.Move(new Vector3(10, 0, 0), 20);
        host.RunFrames(19);
        Assert.Equal((9.5f, true), (MathF.Round(move.Self.Position.X, 3), move.IsBusy()));
        move.Stop();
        host.RunFrames(5);
        Assert.True(move.IsBusy());
        move.Restart();
        host.RunFrames();
        Assert.Equal((new Vector3(10, 0, 0), false), (move.Self.Position, move.IsBusy()));

        move.Move(new Vector3(10.1f, 0, 0));
        Assert.Equal((10.1f, false), (move.Self.Position.X, move.IsBusy()));
        move.MoveReturn();
        host.RunFrames(15);
        Assert.Equal(Vector3.Zero, move.Self.Position);
        move.Move(new Vector3(1, 2, 3), 0);
        Assert.Equal((new Vector3(1, 2, 3), false), (move.Self.Position, move.IsBusy()));
    }

    [Theory]
    [InlineData(90)]
    [InlineData(60)]
    [InlineData(12)]
    public void Decelerating_move_reaches_its_target_in_the_given_frames(int frames)
    {
        using var host = new TestHost("TestSystem");
        var move = new SceneObject("Mark").Add<kx_MoveAttenuation>();
        move.Play(new Vector2(100, 50), frames);
        Assert.Equal(frames, move.GetFrameRest(), 0.01f);
        host.RunFrames(frames / 2);
        Assert.InRange(move.Self.Position.X, 65, 75);
        host.RunFrames(frames / 2 - 1);
        Assert.True(move.IsPlay());
        host.RunFrames();
        Assert.Equal((new Vector3(100, 50, 0), false), (move.Self.Position, move.IsPlay()));
        Assert.Equal(frames, move.GetFrame(), 0.01f);
    }

    [Fact]
    public void Platform_moves_out_waits_and_returns()
    {
        using var host = new TestHost("TestSystem");
        var platform = CreateWithMover<kx_MoveStraight>();
        platform.m_aim_pos = new Vector3(120, 0, 0);
        host.RunFrames(121);
        Assert.Equal((120, true), (platform.Self.Position.X, platform.IsPlay()));
        host.RunFrames(181);
        Assert.Equal((119, false, true), (MathF.Round(platform.Self.Position.X), platform.IsPlay(), platform.IsMoveReturn()));
        host.RunFrames(120);
        Assert.Equal((0, false), (platform.Self.Position.X, platform.IsBusy()));
    }

    [Fact]
    public void Path_is_followed_point_by_point()
    {
        using var host = new TestHost("TestSystem");
        var path = CreateWithMover<kx_MoveStraightPath>();
        path.m_path = [new(60, 0, 0), new(60, 60, 0)];
        path.m_move_frame = 30;
        path.m_loop = false;
        host.RunFrames(45);
        Assert.Equal(new Vector3(60, 0, 0), path.Self.Position);
        path.Stop();
        host.RunFrames(100);
        path.Restart();
        host.RunFrames(50);
        Assert.Equal(new Vector3(60, 60, 0), path.Self.Position);
        host.RunFrames(30);
        path.StartPath(-1, 0);
        Assert.False(path.IsBusy());
    }

    [Fact]
    public void Platform_carries_a_rider_until_it_falls_off()
    {
        using var host = new TestHost("TestSystem");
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
        Assert.Equal(new Vector3(20, 30, 0), rider.Self.Position);
        host.RunFrames(150);
        Assert.Equal(140, rider.Self.Position.X, 1.5f);
        Assert.Equal(90, rider.Self.Position.Y, 0.01f);
        rider.Self.Position += new Vector3(100, 0, 0);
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
