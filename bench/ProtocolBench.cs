/*
 * Fills a master data list by reflection, serializes it, and times how long it takes to read that
 * JSON directly and then through WebMasterData, which is given an encrypted copy in a temporary
 * folder. The component that loaded the data goes on to the message benchmark, so loading has to
 * come first. MeasureMilliseconds times a single run, for one-time costs, and
 * MeasureBestMilliseconds repeats the work.
 */
using System.Collections;
using System.Diagnostics;
using net;

namespace Velmira.Bench;

/// <summary>Measures how long it takes to load the master data and to look up messages in it.</summary>
static class ProtocolBench
{
    const int RowsPerTable = 100, MessageCount = 1000, LookupCount = 100_000;

    internal static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bench").FullName;
        try
        {
            // Redirects the game's files before anything is written, because MeasureTables stores
            // the data under a relative path.
            Files.UseFolder(folder);
            MeasureTables();
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    static void MeasureTables()
    {
        var list = CreateMasterData();
        byte[] json = RecordJson.Write(list);

        Program.Print("master.tables", GetTables(list).Count(), "tables");
        Program.Print("master.rows", GetTables(list).Sum(table => table.Count), "rows");
        Program.Print("master.text", json.Length / 1e6, "MB");
        // The order matters: preparation and the first read are timed once each, before repeated
        // reads could hide their one-time costs. Wait blocks until the task ends, so the time
        // covers all of it.
        Program.Print("master.prepare", MeasureMilliseconds(() => RecordJson.Prepare<ResponseMasterGetList>().Wait()), "ms");
        Program.Print("master.read.first", MeasureMilliseconds(() => RecordJson.Read<ResponseMasterGetList>(json)), "ms");
        Program.Print("master.read", MeasureBestMilliseconds(() => RecordJson.Read<ResponseMasterGetList>(json)), "ms");

        byte[] file = new kxpackage_CryptoHelper().Encrypt(json);
        Files.Write("data/master.bin", file);
        // The stored hash is that of the encrypted bytes, not of the JSON, so it can only be
        // computed after encryption.
        Prefs.Set(WebMasterData.prefskey_masterJsonHash, WebMasterData.GetMD5Hash(file));

        var master = new SceneObject("WebMasterData").Add<WebMasterData>();
        Program.Print("master.load", MeasureBestMilliseconds(() =>
        {
            // Clears the received data before each request, so that the later repetitions also
            // start from a cleared state.
            master.ClearRecv();
            master.RequestGetList(null);
        }), "ms");

        MeasureMessages(master);
    }

    static void MeasureMessages(WebMasterData master)
    {
        int totalLength = 0;
        void LookUpMessages()
        {
            for (int i = 0; i < LookupCount; i++)
                totalLength += master.GetMessage(i % MessageCount).Length;
        }

        // An untimed pass first, so that JIT compilation and other one-time work don't count in
        // the measured pass.
        LookUpMessages();
        long bytesBefore = GC.GetAllocatedBytesForCurrentThread();
        double time = MeasureMilliseconds(LookUpMessages);
        // The printed name repeats the value of LookupCount, so both have to change together.
        Program.Print("message.100000", time, "ms");
        // This integer division rounds down: a total below 100,000 bytes, such as a few small
        // objects for timing and printing, shows as 0.
        Program.Print("message.allocated", (GC.GetAllocatedBytesForCurrentThread() - bytesBefore) / LookupCount, "bytes");

        if (totalLength == 0)
            throw new InvalidOperationException("No message was found.");
    }

    /// <summary>Creates master data in which every table has rows and every field has a value.</summary>
    static ResponseMasterGetList CreateMasterData()
    {
        var list = new ResponseMasterGetList();
        foreach (var field in typeof(ResponseMasterGetList).GetFields().Where(field => field.FieldType.IsGenericType))
        {
            // Each generic field type needs a parameterless constructor and has to implement
            // IList, and its first type argument is taken as the row type.
            var table = (IList)Activator.CreateInstance(field.FieldType)!;
            var rowType = field.FieldType.GenericTypeArguments[0];
            for (int i = 0; i < RowsPerTable; i++)
                table.Add(CreateRow(rowType, i));
            field.SetValue(list, table);
        }

        // Assigned after the loop, which would otherwise overwrite it. Message 7 gets the ID
        // msg_lb_0007.
        list.masterMessage = [.. Enumerable.Range(0, MessageCount).Select(i => new MasterMessage($"msg_lb_{i:0000}", $"テキスト {i}", 1))];
        return list;
    }

    static object CreateRow(Type type, int number)
    {
        // In row 7, an int field becomes 7 and a field called id becomes "id_0007". A field that
        // is neither int nor able to hold a string makes SetValue throw.
        object row = Activator.CreateInstance(type)!;
        foreach (var field in type.GetFields())
            field.SetValue(row, field.FieldType == typeof(int) ? number : $"{field.Name}_{number:0000}");
        return row;
    }

    /// <summary>
    /// OfType skips null values as well as fields that aren't lists.
    /// </summary>
    static IEnumerable<IList> GetTables(ResponseMasterGetList list) =>
        typeof(ResponseMasterGetList).GetFields().Select(field => field.GetValue(list)).OfType<IList>();

    /// <summary>
    /// The fastest of ten runs is the one least disturbed by other work on the machine.
    /// </summary>
    static double MeasureBestMilliseconds(Action work) => Enumerable.Range(0, 10).Min(_ => MeasureMilliseconds(work));

    static double MeasureMilliseconds(Action work)
    {
        long start = Stopwatch.GetTimestamp();
        work();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }
}
