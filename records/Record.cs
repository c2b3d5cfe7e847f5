using Velmira;

namespace vosk;

/// <summary>Base class of everything that is sent as JSON.</summary>
public abstract class Record
{
    public override string ToString() => RecordJson.WriteText(this);
}
