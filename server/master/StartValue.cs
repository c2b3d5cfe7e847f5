namespace Velmira.Server;

/// <summary>What a new player has.</summary>
sealed class StartValue
{
    public string name, value;
}
