namespace Velmira;

public static class ClipBoard
{
    public static void CopyBuffer(string exportData) => Device.Clipboard = exportData;
}
