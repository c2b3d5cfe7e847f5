using Velmira;

namespace vosk;

/// <summary>A plain holder of fields that travels as JSON; its text form is that JSON.</summary>
public abstract class Record
{
    public override string ToString() => RecordJson.WriteText(this);
}
