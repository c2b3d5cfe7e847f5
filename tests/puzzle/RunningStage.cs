using net;
using Velmira.Server;

namespace Velmira.Tests.Puzzle;

/// <summary>The puzzle scene without a window, after the clock has started.</summary>
sealed class RunningStage : IDisposable
{
    /// <param name="prepare">Called before the scene is loaded.</param>
    public RunningStage(Action? prepare = null)
    {
        prepare?.Invoke();
        Scenes.Load("PazzleGame");
        Host.RunUntil(() => Time != null && Time.IsRunningOutsideFever, 900);
    }

    /// <summary>The skills and stage dramas in a stage from <see cref="CreateWithAllSkills"/>.</summary>
    public static PazzleSkillData[] AllSkills
    {
        get
        {
            var master = WebMasterData.Instance.Master;
            string[] ids = [.. master.masterSkill.Select(static row => row.id), .. master.masterDorama.Select(static row => row.id)];
            return Array.ConvertAll(ids, static id => PazzleSkill.Instance.GetData(id)!);
        }
    }

    public TestHost Host { get; } = new();

    public PazzleTime Time => SceneObject.Find<PazzleTime>();

    public PazzleBlockRoot Board => SceneObject.Find<PazzleBlockRoot>();

    public PazzleCharaDeck Deck => SceneObject.Find<PazzleCharaDeck>();

    public PazzleCutin Cutin => SceneObject.Find<PazzleCutin>();

    /// <summary>Starts a stage in which all skills and stage dramas from the master data can be used.</summary>
    public static RunningStage CreateWithAllSkills()
    {
        var tables = new TableReader(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today);
        var skills = tables.Read<MasterSkill>("masterSkill");
        var dramas = tables.Read<MasterDorama>("masterDorama");
        return new(() => MasterTables.Load(new ResponseMasterGetList { masterSkill = skills, masterDorama = dramas }));
    }

    /// <summary>Waits until no cut-in is playing and the board has been refilled.</summary>
    public void WaitUntilSettled()
    {
        Host.RunUntil(() => !Cutin.IsPlay() && !Board.IsAutoErasePlay());
        Host.RunFrames(2);
        Host.RunUntil(() => !Board.IsBlockFall() && !Board.IsTouchInvalid);
    }

    public void Dispose() => Host.Dispose();
}
