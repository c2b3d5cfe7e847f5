namespace Velmira.Server;

/// <summary>An initial value for new players, such as their number of coins.</summary>
sealed class StartValue
{
    public string name, value;
}
