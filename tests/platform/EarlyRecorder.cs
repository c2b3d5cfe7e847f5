namespace Velmira.Tests;

/// <summary>A recorder that runs before all others in each frame.</summary>
[StepOrder(-100)]
public sealed class EarlyRecorder : Recorder;
