using System.Numerics;

namespace Velmira.Tests.Framework;

public class FollowTests
{
    [Fact]
    public void Wave_moves_sideways_and_up_and_down()
    {
        using var host = new TestHost("TestSystem");
        var wave = new SceneObject("Boat").Add<kx_MoveWave>();
        wave.Self.Position = new Vector3(10, 20, 0);
        wave.Play();
        host.RunFrames(90);
        AssertNear(new Vector3(12, 22, 0), wave.Self.Position);
        host.RunFrames(180);
        AssertNear(new Vector3(16, 18, 0), wave.Self.Position);
    }

    [Fact]
    public void Object_follows_a_named_object_or_its_child()
    {
        using var host = new TestHost("TestSystem");
        var idol = new SceneObject("Idol") { Position = new Vector3(100, 0, 0) };
        var follow = new SceneObject("Name").Add<kx_ObjectFollow>();
        follow.m_target_name = "Idol";
        follow.m_child_name = "Head";
        follow.m_offset = new Vector3(0, 5, 0);
        host.RunFrames();
        Assert.Equal(new Vector3(100, 5, 0), follow.Self.Position);
        new SceneObject("Head") { Position = new Vector3(0, 50, 0) }.SetParent(idol);
        host.RunFrames();
        Assert.Equal(new Vector3(100, 55, 0), follow.Self.Position);
        follow.SetStop(true);
        idol.Position = Vector3.Zero;
        host.RunFrames();
        Assert.Equal(new Vector3(100, 55, 0), follow.Self.Position);
    }

    [Fact]
    public void Satellite_rotates_with_its_target()
    {
        using var host = new TestHost("TestSystem");
        var satellite = new SceneObject("Star").Add<kx_ObjectFollowCircle>();
        satellite.m_target = new SceneObject("Sun") { Angles = new Vector3(0, 0, 90) };
        satellite.m_distance = 2;
        satellite.m_degree = 90;
        host.RunFrames();
        AssertNear(new Vector3(-2, 0, 0), satellite.Self.Position);
    }

    [Fact]
    public void Timed_rotation_ends_and_endless_rotation_continues()
    {
        using var host = new TestHost("TestSystem");
        var rotation = new SceneObject("Wheel").Add<kx_ObjectRolling>();
        rotation.m_rotate = new Vector3(0, 0, 3);
        rotation.Play(30);
        rotation.m_play_default = false;
        host.RunFrames(40);
        Assert.Equal(90, rotation.Self.Angles.Z, 0.005f);
        Assert.Equal(90, rotation.GetRoughDegree(), 0.005f);
        Assert.False(rotation.IsPlay());
        rotation.Restart();
        host.RunFrames(100);
        Assert.Equal(30, rotation.GetRoughDegree(), 0.01f);
        Assert.True(rotation.CheckRoughDegreeArrive(-340, 1));
    }

    [Fact]
    public void Position_and_rotation_are_copied_from_another_object()
    {
        using var host = new TestHost("TestSystem");
        var target = new SceneObject("Target") { Position = Vector3.One, Angles = new Vector3(0, 0, 30) };
        var copy = new SceneObject("Copy");
        var syncPosition = copy.Add<kx_ObjectSyncPos>();
        syncPosition.Target = target;
        syncPosition.Rate = new Vector3(0, 2, 1);
        syncPosition.Offset = new Vector3(1, 0, 0);
        copy.Add<kx_ObjectSyncRotate>().Target = target;
        copy.Add<kx_SimpleScale>().MultScale = new Vector3(2, 1, 1);
        host.RunFrames(3);
        Assert.Equal(new Vector3(3, 2, 1), copy.Position);
        Assert.Equal(new Vector3(0, 0, 30), copy.Angles);
        Assert.Equal(new Vector3(2, 1, 1), copy.Scale);
    }

    static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True(Vector3.Distance(expected, actual) < 0.01f, actual.ToString());
}
