namespace Velmira;

/// <summary>Sorts pieces from top to bottom.</summary>
public class PazzleBlockComparer : IComparer<PazzleBlock>
{
    public int Compare(PazzleBlock? a, PazzleBlock? b) => b!.Self.Position.Y.CompareTo(a!.Self.Position.Y);
}
