using vosk;

namespace net;

[Endpoint("card/modify_team")]
public class RequestCardModifyTeam : RequestBase
{
    public int mainTeamId;
    public List<TeamInfo> teams;
    public List<long> favoriteUids, unfavoriteUids;
}

public partial class ResponseCardModifyTeam : ResponseBase
{
    public int mainTeamId;
    public List<TeamInfo> teams;
    public List<CardInfo> cards;
    public List<MissionInfo> missions;
}

[Endpoint("card/favorite")]
public class RequestCardFavorite : RequestBase
{
    public long cardUid;
}

public partial class ResponseCardFavorite : ResponseBase
{
    public CardInfo card;
}

[Endpoint("card/unfavorite")]
public class RequestCardUnfavorite : RequestBase
{
    public long cardUid;
}

public partial class ResponseCardUnfavorite : ResponseBase
{
    public CardInfo card;
}

[Endpoint("card/modify_favorites")]
public class RequestCardModifyFavorites : RequestBase
{
    public List<long> favoriteUids, unfavoriteUids;
}

public partial class ResponseCardModifyFavorites : ResponseBase
{
    public List<CardInfo> cards;
}

[Endpoint("card/composite")]
public class RequestCardComposite : RequestBase
{
    public long cardUid;
    public List<long> materialUids;
}

public partial class ResponseCardComposite : ResponseBase
{
    public ResourceInfo resource;

    /// <summary>A <see cref="LessonGrade"/>.</summary>
    public int state;
    public CardInfo card;
    public List<long> lostUids;
    public List<MissionInfo> missions;
}

[Endpoint("card/evolution")]
public class RequestCardEvolution : RequestBase
{
    public long cardUid;
    public List<long> materialUids;
}

public partial class ResponseCardEvolution : ResponseBase
{
    public ResourceInfo resource;
    public CardInfo card;
    public List<long> lostUids;
    public List<MissionInfo> missions;
}

[Endpoint("card/sell")]
public class RequestCardSell : RequestBase
{
    public List<long> cardUids;
}

public partial class ResponseCardSell : ResponseBase
{
    public ResourceInfo resource;
    public List<long> lostUids;
}
