using System.Collections;
using System.Diagnostics;
using net;

namespace Velmira.Bench;

/// <summary>How long the start waits for the master data, and what a text costs afterwards.</summary>
static class ProtocolBench
{
    const int RowsPerTable = 100, Messages = 1000, LookUps = 100_000;

    internal static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bench").FullName;
        try
        {
            Files.Use(folder);
            MeasureTables();
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    static void MeasureTables()
    {
        var list = FilledList();
        byte[] json = RecordJson.Write(list);
        Program.Print("master.tables", Tables(list).Count(), "tables");
        Program.Print("master.rows", Tables(list).Sum(table => table.Count), "rows");
        Program.Print("master.text", json.Length / 1e6, "MB");
        Program.Print("master.prepare", Milliseconds(() => RecordJson.Prepare<ResponseMasterGetList>().Wait()), "ms");
        Program.Print("master.read.first", Milliseconds(() => RecordJson.Read<ResponseMasterGetList>(json)), "ms");
        Program.Print("master.read", Best(() => RecordJson.Read<ResponseMasterGetList>(json)), "ms");

        byte[] file = new kxpackage_CryptoHelper().Encrypt(json);
        Files.Write("data/master.bin", file);
        Prefs.Set(WebMasterData.prefskey_masterJsonHash, WebMasterData.GetMD5Hash(file));
        var master = new SceneObject("WebMasterData").Add<WebMasterData>();
        Program.Print("master.load", Best(() =>
        {
            master.ClearRecv();
            master.RequestGetList(null);
        }), "ms");

        int length = 0;
        void LookUp()
        {
            for (int i = 0; i < LookUps; i++) length += master.GetMessage(i % Messages).Length;
        }
        LookUp();
        long before = GC.GetAllocatedBytesForCurrentThread();
        double time = Milliseconds(LookUp);
        Program.Print("message.100000", time, "ms");
        Program.Print("message.allocated", (GC.GetAllocatedBytesForCurrentThread() - before) / LookUps, "bytes");
        if (length == 0) throw new InvalidOperationException("No text was found.");
    }

    /// <summary>Every table with rows whose fields are all filled, as the server sends them.</summary>
    static ResponseMasterGetList FilledList()
    {
        var list = new ResponseMasterGetList();
        foreach (var field in typeof(ResponseMasterGetList).GetFields().Where(field => field.FieldType.IsGenericType))
        {
            var table = (IList)Activator.CreateInstance(field.FieldType)!;
            for (int i = 0; i < RowsPerTable; i++) table.Add(FilledRow(field.FieldType.GenericTypeArguments[0], i));
            field.SetValue(list, table);
        }
        list.masterMessage = [.. Enumerable.Range(0, Messages).Select(i => new MasterMessage($"msg_lb_{i:0000}", $"テキスト {i}", 1))];
        return list;
    }

    static object FilledRow(Type type, int number)
    {
        object row = Activator.CreateInstance(type)!;
        foreach (var field in type.GetFields())
            field.SetValue(row, field.FieldType == typeof(int) ? number : $"{field.Name}_{number:0000}");
        return row;
    }

    static IEnumerable<IList> Tables(ResponseMasterGetList list) =>
        typeof(ResponseMasterGetList).GetFields().Select(field => field.GetValue(list)).OfType<IList>();

    static double Best(Action work) => Enumerable.Range(0, 10).Min(_ => Milliseconds(work));

    static double Milliseconds(Action work)
    {
        long start = Stopwatch.GetTimestamp();
        work();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }
}
