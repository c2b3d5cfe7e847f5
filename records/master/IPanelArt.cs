namespace net;

/// <summary>Master data of a picture or music record that players collect panel by panel.</summary>
public interface IPanelArt
{
    /// <summary>
    /// Shown instead of a number if the id of a picture contains none. Players see such pictures in the list, but can't
    /// collect or open them.
    /// </summary>
    const string NoNumber = "xxx";

    string Id { get; }

    /// <summary>The number that players see.</summary>
    string Number { get; }

    string Name { get; }

    string Image { get; }

    /// <summary>The reward for collecting all panels.</summary>
    RewardSlot Reward { get; }
}

public partial class MasterGallery
{
    string IPanelArt.Id => id;

    /// <summary>"gal_1_04" has the number 104.</summary>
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
