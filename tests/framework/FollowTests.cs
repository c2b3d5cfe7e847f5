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

        // The wave advances by one degree per frame. It has its highest point at 90 degrees and its lowest at 270.
        host.RunFrames(90);
        AssertNear(start + new Vector3(0.5f * HalfWaveLength, Amplitude, 0), wave.Self.Position);
        host.RunFrames(180);
        AssertNear(start + new Vector3(1.5f * HalfWaveLength, -Amplitude, 0), wave.Self.Position);
    }

    [Fact]
    public void Object_follows_a_named_object_until_it_is_stopped()
    {
        Vector3 firstPosition = new(100, 0, 0), secondPosition = new(200, 0, 0), offset = new(0, 5, 0);
        var idol = new SceneObject("Idol") { Position = firstPosition };
        var name = new SceneObject("Name").Add<kx_ObjectFollow>();
        name.m_target_name = "Idol";
        name.m_offset = offset;

        host.RunFrames();
        Assert.Equal(firstPosition + offset, name.Self.Position);

        name.SetStop(true);
        idol.Position = secondPosition;
        host.RunFrames();
        Assert.Equal(firstPosition + offset, name.Self.Position);
    }

    [Fact]
    public void Object_follows_a_child_of_the_named_object_as_soon_as_it_exists()
    {
        Vector3 idolPosition = new(100, 0, 0), headPosition = new(0, 50, 0);
        var idol = new SceneObject("Idol") { Position = idolPosition };
        var name = new SceneObject("Name").Add<kx_ObjectFollow>();
        name.m_target_name = "Idol";
        name.m_child_name = "Head";

        host.RunFrames();
        Assert.Equal(idolPosition, name.Self.Position);

        new SceneObject("Head") { Position = headPosition }.SetParent(idol);
        host.RunFrames();
        Assert.Equal(idolPosition + headPosition, name.Self.Position);
    }

    [Fact]
    public void Satellite_rotates_with_its_target()
    {
        const int QuarterTurn = 90, Distance = 2;
        var satellite = new SceneObject("Star").Add<kx_ObjectFollowCircle>();
        satellite.m_target = new SceneObject("Sun") { Angles = new Vector3(0, 0, QuarterTurn) };
        satellite.m_degree = QuarterTurn;
        satellite.m_distance = Distance;

        host.RunFrames();

        // At 0 degrees, the satellite would be to the right of its target. The two quarter turns put it on the left.
        AssertNear(new Vector3(-Distance, 0, 0), satellite.Self.Position);
    }

    [Fact]
    public void Rotation_stops_after_the_given_frames()
    {
        var wheel = CreateWheel(degreesPerFrame: 3);

        wheel.Play(30);
        host.RunFrames(40);

        Assert.False(wheel.IsPlay());
        Assert.Equal(30 * 3, wheel.Self.Angles.Z, 0.005f);
        Assert.Equal(30 * 3, wheel.GetRoughDegree(), 0.005f);
    }

    [Fact]
    public void Endless_rotation_counts_from_zero_again_after_a_full_turn()
    {
        const int FullTurn = 360;
        var wheel = CreateWheel(degreesPerFrame: 3);

        wheel.Restart();
        host.RunFrames(130);

        Assert.Equal(130 * 3 - FullTurn, wheel.GetRoughDegree(), 0.01f);
    }

    /// <summary>The angle may be negative: −340 degrees is the same as 20.</summary>
    [Theory]
    [InlineData(20, true)]
    [InlineData(-340, true)]
    [InlineData(40, false)]
    public void Rotation_reports_whether_it_has_reached_an_angle(int angle, bool isReached)
    {
        var wheel = CreateWheel(degreesPerFrame: 3);
        wheel.Restart();
        host.RunFrames(10);
        Assert.Equal(30, wheel.GetRoughDegree(), 0.01f);

        Assert.Equal(isReached, wheel.CheckRoughDegreeArrive(angle, speed: 3));
    }

    [Fact]
    public void Position_is_copied_with_a_factor_and_an_offset()
    {
        var copy = new SceneObject("Copy").Add<kx_ObjectSyncPos>();
        copy.Target = new SceneObject("Target") { Position = new Vector3(10, 10, 10) };
        copy.Rate = new Vector3(1, 2, 3);
        copy.Offset = new Vector3(5, 0, 0);

        host.RunFrames();

        Assert.Equal(new Vector3(10 + 5, 20, 30), copy.Self.Position);
    }

    /// <summary>With a factor of 0, the axis isn't copied. The object moves along it on its own.</summary>
    [Fact]
    public void Offset_is_the_speed_on_an_axis_that_is_not_copied()
    {
        var copy = new SceneObject("Copy").Add<kx_ObjectSyncPos>();
        copy.Target = new SceneObject("Target") { Position = new Vector3(10, 10, 10) };
        copy.Rate = new Vector3(0, 1, 1);
        copy.Offset = new Vector3(5, 0, 0);

        host.RunFrames(3);

        Assert.Equal(new Vector3(3 * 5, 10, 10), copy.Self.Position);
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

    /// <summary>Creates a wheel that doesn't rotate yet.</summary>
    static kx_ObjectRolling CreateWheel(int degreesPerFrame)
    {
        var wheel = new SceneObject("Wheel").Add<kx_ObjectRolling>();
        wheel.m_rotate = new Vector3(0, 0, degreesPerFrame);
        wheel.m_play_default = false;
        return wheel;
    }

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.01f, $"Expected: {expected}, actual: {actual}");
}
