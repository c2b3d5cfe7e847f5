using Velmira;

namespace vosk;

/// <summary>Base class for everything sent as JSON.</summary>
public abstract class Record
{
    public override string ToString() => RecordJson.WriteText(this);
}
