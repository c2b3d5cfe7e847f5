using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class FollowTests : IDisposable
{
    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Wave_moves_sideways_and_up_and_down()
    {
        const float HalfWaveLength = 4, Amplitude = 2;
        var start = new Vector3(10, 20, 0);
        var wave = new SceneObject("Boat") { Position = start }.Add<kx_MoveWave>();
        wave.WaveSize = new Vector2(HalfWaveLength, Amplitude);

        wave.Play();

        // The wave advances by one degree per frame.
        host.RunFrames(90);
        AssertNear(start + new Vector3(0.5f * HalfWaveLength, Amplitude, 0), wave.Self.Position);
        host.RunFrames(180);
        AssertNear(start + new Vector3(1.5f * HalfWaveLength, -Amplitude, 0), wave.Self.Position);
    }

    [Fact]
    public void Object_follows_a_named_object_or_its_child_until_it_is_stopped()
    {
        var idol = new SceneObject("Idol") { Position = new Vector3(100, 0, 0) };
        var follow = new SceneObject("Name").Add<kx_ObjectFollow>();
        follow.m_target_name = "Idol";
        follow.m_child_name = "Head";
        follow.m_offset = new Vector3(0, 5, 0);

        host.RunFrames();
        Assert.Equal(idol.Position + follow.m_offset, follow.Self.Position);

        var head = new SceneObject("Head") { Position = new Vector3(0, 50, 0) };
        head.SetParent(idol);
        host.RunFrames();
        var headPosition = idol.Position + head.Position;
        Assert.Equal(headPosition + follow.m_offset, follow.Self.Position);

        follow.SetStop(true);
        idol.Position = Vector3.Zero;
        host.RunFrames();
        Assert.Equal(headPosition + follow.m_offset, follow.Self.Position);
    }

    [Fact]
    public void Satellite_rotates_with_its_target()
    {
        const int QuarterTurn = 90;
        var satellite = new SceneObject("Star").Add<kx_ObjectFollowCircle>();
        satellite.m_target = new SceneObject("Sun") { Angles = new Vector3(0, 0, QuarterTurn) };
        satellite.m_degree = QuarterTurn;
        satellite.m_distance = 2;

        host.RunFrames();

        // Without a rotation, the satellite is to the right of its target. After half a turn, it is to the left.
        AssertNear(new Vector3(-2, 0, 0), satellite.Self.Position);
    }

    [Fact]
    public void Rotation_stops_after_the_given_frames()
    {
        var rotation = CreateWheel(degreesPerFrame: 3);

        rotation.Play(30);
        host.RunFrames(40);

        Assert.False(rotation.IsPlay());
        Assert.Equal(30 * 3, rotation.Self.Angles.Z, 0.005f);
        Assert.Equal(30 * 3, rotation.GetRoughDegree(), 0.005f);
    }

    [Fact]
    public void Endless_rotation_counts_from_zero_again_after_a_full_turn()
    {
        const int FullTurn = 360;
        var rotation = CreateWheel(degreesPerFrame: 3);

        rotation.Restart();
        host.RunFrames(130);

        Assert.Equal(130 * 3 - FullTurn, rotation.GetRoughDegree(), 0.01f);
        // The wheel is at 30 degrees, so it has passed 20 degrees.
        Assert.True(rotation.CheckRoughDegreeArrive(20 - FullTurn, speed: 1));
    }

    [Fact]
    public void Position_is_copied_with_a_factor_and_an_offset()
    {
        var copy = new SceneObject("Copy").Add<kx_ObjectSyncPos>();
        copy.Target = new SceneObject("Target") { Position = Vector3.One };
        copy.Rate = new Vector3(0, 2, 1);
        copy.Offset = new Vector3(1, 0, 0);

        host.RunFrames(3);

        // With a factor of 0, the object moves by the offset in every frame.
        Assert.Equal(new Vector3(3, 2, 1), copy.Self.Position);
    }

    [Fact]
    public void Rotation_is_copied_from_another_object()
    {
        var copy = new SceneObject("Copy").Add<kx_ObjectSyncRotate>();
        copy.Target = new SceneObject("Target") { Angles = new Vector3(0, 0, 30) };

        host.RunFrames();

        Assert.Equal(copy.Target.Angles, copy.Self.Angles);
    }

    [Fact]
    public void Scale_factor_is_applied_only_once()
    {
        var scale = new SceneObject("Star").Add<kx_SimpleScale>();
        scale.MultScale = new Vector3(2, 1, 1);

        host.RunFrames(3);

        Assert.Equal(new Vector3(2, 1, 1), scale.Self.Scale);
    }

    static kx_ObjectRolling CreateWheel(int degreesPerFrame)
    {
        var rotation = new SceneObject("Wheel").Add<kx_ObjectRolling>();
        rotation.m_rotate = new Vector3(0, 0, degreesPerFrame);
        rotation.m_play_default = false;
        return rotation;
    }

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.01f, $"Expected: {expected}, actual: {actual}");
}
