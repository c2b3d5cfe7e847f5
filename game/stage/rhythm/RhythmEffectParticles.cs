using System.Numerics;

namespace Velmira;

/// <summary>Base class for particle effects. The particles appear one after the other and are then reused.</summary>
public abstract class RhythmEffectParticles : RhythmEffectBase
{
    protected class Particle
    {
        public SceneObject Obj;
        public bool Active;

        /// <summary>Velocity in units per second, and rotation speed in degrees per second.</summary>
        public Vector3 AddPos, AddRot;
    }

    public int Count;

    /// <summary>Interval at which the particles appear, in seconds. At most one appears per frame.</summary>
    public float PutGapTime;

    readonly List<Particle> particles = [];
    bool isEmitting;
    float timeSinceEmission;
    int emittedCount;

    public override void Create(string effect_id)
    {
        var template = Self.Child(0);
        for (int i = 1; i < Count; i++)
            template.Clone().SetParent(Self);

        foreach (var obj in Self.Children)
        {
            var particle = new Particle { Obj = obj };
            InitParticle(particle, effect_id);
            obj.SetActive(false);
            particles.Add(particle);
        }
    }

    public override void StartMove() => isEmitting = true;

    public override void UpdateMove(float delta_time)
    {
        if (isEmitting)
            EmitIfDue(delta_time);
        foreach (var particle in particles)
        {
            if (particle.Active)
                MoveParticle(particle, delta_time);
        }
    }

    protected abstract void InitParticle(Particle particle, string effect_id);

    protected abstract void MoveParticle(Particle particle, float delta_time);

    void EmitIfDue(float delta_time)
    {
        timeSinceEmission += delta_time;
        if (timeSinceEmission < PutGapTime)
            return;

        timeSinceEmission -= PutGapTime;
        var particle = particles[emittedCount];
        particle.Active = true;
        particle.Obj.SetActive(true);

        emittedCount++;
        isEmitting = emittedCount < particles.Count;
    }
}
