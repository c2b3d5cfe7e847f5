namespace vosk;

/// <summary>
/// Status codes of error responses. The first three digits identify the area: 100 general, 101 account and session, 102
/// startup and versions, 104 items, 105 resources, 108 friends, 109 gacha, 110 teams, 111 stages, 112 cards, 113 item
/// shop, 114 tower.
/// </summary>
public class SystemErrorCode
{
    public const int SERVER_ERROR = 100000;
    public const int PHP_ERROR = 100001;
    public const int REQUEST_PARAMETER = 100002;
    public const int QUERY_EXCEPTION = 100003;
    public const int NO_MASTER_DATA = 100004;
    public const int PERMISSION_DENY = 100005;
    public const int DISK_FULL = 100006;

    public const int NOT_EXISTS_USER_ID = 101001;
    public const int LOGIN_FAILED = 101002;
    public const int MISSMATCH_SESSION_ID = 101003;
    public const int BAN_USER = 101004;
    public const int NOT_EXISTS_INHERIT_CODE = 101005;
    public const int INHERITED_USER_ID = 101006;

    public const int MAINTENANCE = 102001;
    public const int INVALID_APP_VERSION = 102002;
    public const int INVALID_ASSET_VERSION = 102003;
    public const int INVALID_MASTER_VERSION = 102004;
    public const int INVALID_LOGIN_DIFFERENT_DAY = 102005;

    public const int ITEM_NUM_SHORT = 104001;
    public const int UNKNOWN_ITEM = 104002;
    public const int ITEM_NUM_MAX = 104003;
    public const int ITEM_NOT_AVAILABLE = 104004;

    public const int STAMINA_NOT_ENOUGHED = 105001;
    public const int STAMINA_IS_MAX = 105002;
    public const int JEWEL_NOT_ENOUGHED = 105003;
    public const int AGEPO_NOT_ENOUGHED = 105004;
    public const int BOX_LIMIT_COUNT = 105005;
    public const int SNS_RECOVER_FAILED = 105006;

    public const int FRIEND_STATUS_ERROR = 108001;

    public const int GACHA_NOT_EXIST = 109001;
    public const int GACHA_NOT_OPENED = 109002;
    public const int GACHA_LIMIT_COUNT = 109003;
    public const int GACHACOST_NOT_ENOUGHED = 109004;

    public const int TEAM_CHARACTER_WRONG = 110001;
    public const int TEAM_CHARACTER_DUPLICATION = 110002;
    public const int TEAM_MEMBER_EMPTY = 110003;

    public const int STAGE_NOT_EXIST = 111001;
    public const int STAGE_NOT_OPEN = 111002;

    public const int CARD_LIMIT_COUNT = 112001;
    public const int CARD_NOT_FOUND = 112002;
    public const int CARD_SALE_LIMIT_COUNT = 112003;
    public const int EVOL_CARD_NOT_MAX_LEVEL = 112004;
    public const int CARD_ALREADY_EVOLUTION = 112005;
    public const int EVOL_MATERIAL_ERROR = 112006;
    public const int COMBINE_MATERIAL_ONLY_ERROR = 112007;
    public const int CARD_IN_TEAM = 112008;

    public const int ITEM_SHOP_NOT_EXIST = 113001;
    public const int ITEM_SHOP_LIMIT_COUNT = 113002;
    public const int ITEM_SHOP_COST_NOT_ENOUGHED = 113003;

    public const int TOWER_SHOP_ITEM_NOT_EXIST = 114001;
    public const int TOWER_SHOP_ITEM_LIMIT_COUNT = 114002;
    public const int TOWER_SHOP_ITEM_COST_NOT_ENOUGHED = 114003;
    public const int TOWER_CHARACTER_NOT_EXIST = 114011;
    public const int TOWER_CHARACTER_NOT_ACTIVE = 114012;
    public const int TOWER_CHARACTER_ALREADY_LIKE = 114013;

    public const int NOVEL_NETWORK_ERROR = 900001;
}
