namespace Velmira.Tests;

[StepOrder(-100)]
public sealed class EarlyRecorder : Recorder;
