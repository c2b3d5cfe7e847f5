namespace Velmira.Packer;

public static class Program
{
    public static int Main(string[] args)
    {
        return args.Length == 2 ? 0 : 2;
    }
}
