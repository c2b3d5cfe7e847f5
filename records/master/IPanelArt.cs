namespace net;

/// <summary>What the tables have of a picture or a record whose panels are won one by one.</summary>
public interface IPanelArt
{
    /// <summary>The number of a picture whose id tells none. It is listed, but nobody can win or open it.</summary>
    const string NoNumber = "xxx";

    string Id { get; }

    /// <summary>As players read it.</summary>
    string Number { get; }

    string Name { get; }

    string Image { get; }

    /// <summary>For all panels.</summary>
    RewardSlot Reward { get; }
}

public partial class MasterGallery
{
    string IPanelArt.Id => id;

    /// <summary>"gal_1_04" is number 104.</summary>
    string IPanelArt.Number => id.Split('_') is [_, var group, var place] ? group + place : IPanelArt.NoNumber;

    string IPanelArt.Name => name;
    string IPanelArt.Image => image_path;
    RewardSlot IPanelArt.Reward => new(item_type, item_id, item_count);
}

public partial class MasterSoundCollection
{
    string IPanelArt.Id => id;
    string IPanelArt.Number => $"{group_id}-{level}";
    string IPanelArt.Name => name;
    string IPanelArt.Image => image_path;
    RewardSlot IPanelArt.Reward => new(item_type, item_id, item_count);
}
