namespace net;

/// <summary>Values of <c>data_type</c> in master data. Rows with any other value are ignored.</summary>
public static class DataType
{
    public const int InUse = 1;
}
