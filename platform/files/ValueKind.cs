namespace Platform;

/// <summary>How a value is written in scene files and copied between objects.</summary>
enum ValueKind
{
    /// <summary>Any other value. Scene files can't contain it, and copies of an object don't get it.</summary>
    Other,

    /// <summary>A number, text, vector, color or enum value.</summary>
    Plain,

    /// <summary>A texture, sound, text file or atlas. Copies of an object share it.</summary>
    Asset,

    /// <summary>A scene object or component.</summary>
    Object,

    Event,
    List,
    Record,
}
