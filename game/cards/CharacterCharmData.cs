namespace Velmira;

public class CharacterCharmData(string chara_id, int charm)
{
    public int CharaType = CharacterCardData.GetCharaNumber(chara_id);

    public int Charm = charm;
}
