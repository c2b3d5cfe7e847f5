namespace Velmira;

/// <summary>The charm colour of one character.</summary>
public class CharacterCharmData(string chara_id, int charm)
{
    public int CharaType = CharacterCardData.GetCharaNumber(chara_id);

    public int Charm = charm;
}
