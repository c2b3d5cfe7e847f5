using vosk;

namespace net;

[Endpoint("master/get_list")]
public class RequestMasterGetList : RequestBaseAnonymous;

public partial class ResponseMasterGetList : ResponseBase
{
    public List<MasterCard> masterCard;
    public List<MasterCardLevel> masterCardLevel;
    public List<MasterCardSpattack> masterCardSpattack;
    public List<MasterCharacter> masterCharacter;
    public List<MasterCharacterSerif> masterCharacterSerif;
    public List<MasterDorama> masterDorama;
    public List<MasterEvolution> masterEvolution;
    public List<MasterEvent> masterEvent;
    public List<MasterEventReward> masterEventReward;
    public List<MasterFriendly> masterFriendly;
    public List<MasterGacha> masterGacha;
    public List<MasterGallery> masterGallery;
    public List<MasterGalleryParts> masterGalleryParts;
    public List<MasterGameConfig> masterGameConfig;
    public List<MasterPuzzleConfig> masterPuzzleConfig;
    public List<MasterItem> masterItem;
    public List<MasterItemShop> masterItemShop;
    public List<MasterLoginBonus> masterLoginBonus;
    public List<MasterLoginBonusReward> masterLoginBonusReward;
    public List<MasterPurchase> masterPurchase;
    public List<MasterPurchaseBonus> masterPurchaseBonus;
    public List<MasterPurchaseSetItem> masterPurchaseSetItem;
    public List<MasterRarity> masterRarity;
    public List<MasterTeamName> masterTeamName;
    public List<MasterSkill> masterSkill;
    public List<MasterStage> masterStage;
    public List<MasterStagePetiteStory> masterStagePetiteStory;
    public List<MasterTitle> masterTitle;
    public List<MasterAdvertisement> masterAdvertisement;
    public List<MasterUserRank> masterUserRank;
    public List<MasterMessage> masterMessage;
    public List<MasterHelp> masterHelp;
    public List<MasterBanner> masterBanner;
    public List<MasterCombo> masterCombo;
    public List<MasterBingo> masterBingo;
    public List<MasterScenario> masterScenario;
    public List<MasterScenarioChapter> masterScenarioChapter;
    public List<MasterSoundCollection> masterSoundCollection;
    public List<MasterSoundCollectionParts> masterSoundCollectionParts;
    public List<MasterEventScoreAttack> masterEventScoreAttack;
    public List<MasterEventScoreAttackPointReward> masterEventScoreAttackPointReward;
    public List<MasterEventScoreAttackRankingReward> masterEventScoreAttackRankingReward;
    public List<MasterEventCollectionItemLottery> masterEventCollectionItemLottery;
    public List<MasterEventCollectionReward> masterEventCollectionReward;
    public List<MasterEventCollectionRewardParts> masterEventCollectionRewardParts;
    public List<MasterEventGatherRanking> masterEventGatherRanking;
    public List<MasterEventGatherPointReward> masterEventGatherPointReward;
    public List<MasterEventGatherRankingReward> masterEventGatherRankingReward;
    public List<MasterEventGatherRankingFailureItem> masterEventGatherRankingFailureItem;
    public List<MasterPresentCondition> masterPresentCondition;
    public List<MasterMission> masterMission;
    public List<MasterVote> masterVote;
    public List<MasterVoteCandidate> masterVoteCandidate;
    public List<MasterTower> masterTower;
    public List<MasterTowerConfig> masterTowerConfig;
    public List<MasterTowerSerif> masterTowerSerif;
    public List<MasterTowerShopItem> masterTowerShopItem;
    public List<MasterTowerActionLottery> masterTowerActionLottery;
}
