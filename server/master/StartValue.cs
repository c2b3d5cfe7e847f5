namespace Velmira.Server;

/// <summary>Something that new players start with, such as their coins.</summary>
sealed class StartValue
{
    public string name, value;
}
