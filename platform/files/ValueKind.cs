namespace Platform;

/// <summary>What a field holds, which decides how a file writes it and how a copy takes it over.</summary>
enum ValueKind
{
    /// <summary>Nothing that a file can write; a copy leaves it alone.</summary>
    Other,

    /// <summary>A number, text, vector, colour or name of an enum.</summary>
    Plain,

    /// <summary>A shared picture, sound, text or atlas of the content.</summary>
    Asset,

    /// <summary>A scene object or a component.</summary>
    Object,

    Event,
    List,
    Record,
}
