using System.Diagnostics;

namespace Velmira.Bench;

/// <summary>
/// Measures how long it takes to load a card image from an open bundle. Loading must fit into a single frame, which
/// lasts 16.7 ms.
/// </summary>
static class PictureBench
{
    const int WarmUpRounds = 2;

    internal static void Run()
    {
        Bundle cards = Bundle.Open(File.ReadAllBytes(ContentFolder.Find("Bundles/Card.assetBundle")!))!;
        var cipher = new kxpackage_CryptoHelper();
        for (int round = 0; round < WarmUpRounds; round++)
            MeasureLoadTimes(cards, cipher);

        List<double> times = MeasureLoadTimes(cards, cipher);
        times.Sort();
        Program.Print("card_picture_median", times[times.Count / 2], "ms");
        Program.Print("card_picture_slowest", times[^1], "ms");
    }

    /// <summary>Loads each image once. Returns the times in milliseconds.</summary>
    static List<double> MeasureLoadTimes(Bundle cards, kxpackage_CryptoHelper cipher)
    {
        var times = new List<double>();
        foreach (string name in cards.Names)
        {
            long start = Stopwatch.GetTimestamp();
            byte[] file = cipher.Decrypt(cards.Load<TextAsset>(name).Bytes);
            Texture.FromImage(file).TakeMipmaps().Dispose();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }

        return times;
    }
}
