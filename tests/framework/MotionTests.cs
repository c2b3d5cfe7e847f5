using System.Numerics;

namespace Velmira.Tests.Framework;

public class MotionTests
{
    [Fact]
    public void A_straight_move_lands_on_its_aim_in_time()
    {
        using var host = new TestHost("TestSystem");
        var move = new SceneObject("Card").Add<kx_ObjectMove>();
        host.Frames();
        move.Move(new Vector3(10, 0, 0), 20);
        host.Frames(19);
        Assert.Equal((9.5f, true), (MathF.Round(move.Self.Position.X, 3), move.IsBusy()));
        move.Stop();
        host.Frames(5);
        Assert.True(move.IsBusy());
        move.Restart();
        host.Frames();
        Assert.Equal((new Vector3(10, 0, 0), false), (move.Self.Position, move.IsBusy()));

        move.Move(new Vector3(10.1f, 0, 0));
        Assert.Equal((10.1f, false), (move.Self.Position.X, move.IsBusy()));
        move.MoveReturn();
        host.Frames(15);
        Assert.Equal(Vector3.Zero, move.Self.Position);
        move.Move(new Vector3(1, 2, 3), 0);
        Assert.Equal((new Vector3(1, 2, 3), false), (move.Self.Position, move.IsBusy()));
    }

    [Theory]
    [InlineData(90)]
    [InlineData(60)]
    [InlineData(12)]
    public void A_slowing_move_arrives_in_its_frames(int frames)
    {
        using var host = new TestHost("TestSystem");
        var move = new SceneObject("Mark").Add<kx_MoveAttenuation>();
        move.Play(new Vector2(100, 50), frames);
        Assert.Equal(frames, move.GetFrameRest(), 0.01f);
        host.Frames(frames / 2);
        Assert.InRange(move.Self.Position.X, 65, 75);
        host.Frames(frames / 2 - 1);
        Assert.True(move.IsPlay());
        host.Frames();
        Assert.Equal((new Vector3(100, 50, 0), false), (move.Self.Position, move.IsPlay()));
        Assert.Equal(frames, move.GetFrame(), 0.01f);
    }

    [Fact]
    public void A_shuttle_goes_out_rests_and_comes_home()
    {
        using var host = new TestHost("TestSystem");
        var shuttle = WithMover<kx_MoveStraight>();
        shuttle.m_aim_pos = new Vector3(120, 0, 0);
        host.Frames(121);
        Assert.Equal((120, true), (shuttle.Self.Position.X, shuttle.IsPlay()));
        host.Frames(181);
        Assert.Equal((119, false, true), (MathF.Round(shuttle.Self.Position.X), shuttle.IsPlay(), shuttle.IsMoveReturn()));
        host.Frames(120);
        Assert.Equal((0, false), (shuttle.Self.Position.X, shuttle.IsBusy()));
    }

    [Fact]
    public void A_path_is_walked_point_by_point()
    {
        using var host = new TestHost("TestSystem");
        var path = WithMover<kx_MoveStraightPath>();
        path.m_path = [new(60, 0, 0), new(60, 60, 0)];
        path.m_move_frame = 30;
        path.m_loop = false;
        host.Frames(45);
        Assert.Equal(new Vector3(60, 0, 0), path.Self.Position);
        path.Stop();
        host.Frames(100);
        path.Restart();
        host.Frames(50);
        Assert.Equal(new Vector3(60, 60, 0), path.Self.Position);
        host.Frames(30);
        path.StartPath(-1, 0);
        Assert.False(path.IsBusy());
    }

    [Fact]
    public void What_falls_onto_a_shuttle_is_carried_and_can_fall_off()
    {
        using var host = new TestHost("TestSystem");
        var shuttle = WithMover<kx_MoveStraight>();
        shuttle.Self.Add<Collider>().Size = new(100, 20);
        (shuttle.m_aim_pos, shuttle.m_play_start, shuttle.m_loop) = (new Vector3(120, 60, 0), false, true);
        shuttle.Restart();
        host.Frames(30);
        Assert.False(shuttle.IsMoving());
        var rider = new SceneObject("Rider") { Position = new Vector3(20, 100, 0) }.Add<Rider>();
        rider.Self.Add<Collider>().Size = new(20, 40);
        host.Frames(60);
        Assert.Equal(new Vector3(20, 30, 0), rider.Self.Position);
        host.Frames(150);
        Assert.Equal(140, rider.Self.Position.X, 1.5f);
        Assert.Equal(90, rider.Self.Position.Y, 0.01f);
        rider.Self.Position += new Vector3(100, 0, 0);
        host.Frames(60);
        Assert.True(rider.Self.Position.Y < -100);
    }

    static T WithMover<T>() where T : Component, new()
    {
        var item = new SceneObject("Platform");
        item.Add<kx_ObjectMove>();
        return item.Add<T>();
    }
}
