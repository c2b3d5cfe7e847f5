using vosk;

namespace net;

public class RequestCardModifyTeam : RequestBase
{
    public int mainTeamId;
    public List<TeamInfo> teams;
    public List<long> favoriteUids, unfavoriteUids;
}

public class ResponseCardModifyTeam : ResponseBase
{
    public int mainTeamId;
    public List<TeamInfo> teams;
    public List<CardInfo> cards;
    public List<MissionInfo> missions;
}

public class RequestCardFavorite : RequestBase
{
    public long cardUid;
}

public class ResponseCardFavorite : ResponseBase
{
    public CardInfo card;
}

public class RequestCardUnfavorite : RequestBase
{
    public long cardUid;
}

public class ResponseCardUnfavorite : ResponseBase
{
    public CardInfo card;
}

public class RequestCardModifyFavorites : RequestBase
{
    public List<long> favoriteUids, unfavoriteUids;
}

public class ResponseCardModifyFavorites : ResponseBase
{
    public List<CardInfo> cards;
}

public class RequestCardComposite : RequestBase
{
    public long cardUid;
    public List<long> materialUids;
}

public class ResponseCardComposite : ResponseBase
{
    public ResourceInfo resource;
    public int state;
    public CardInfo card;
    public List<long> lostUids;
    public List<MissionInfo> missions;
}

public class RequestCardEvolution : RequestBase
{
    public long cardUid;
    public List<long> materialUids;
}

public class ResponseCardEvolution : ResponseBase
{
    public ResourceInfo resource;
    public CardInfo card;
    public List<long> lostUids;
    public List<MissionInfo> missions;
}

public class RequestCardSell : RequestBase
{
    public List<long> cardUids;
}

public class ResponseCardSell : ResponseBase
{
    public ResourceInfo resource;
    public List<long> lostUids;
}
