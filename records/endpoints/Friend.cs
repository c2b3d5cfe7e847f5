using vosk;

namespace net;

public class RequestFriendGetList : RequestBase;

public class ResponseFriendGetList : ResponseBase
{
    public List<OtherProfileInfo> friends;
}

public class RequestFriendRequest : RequestBase
{
    public long targetUserId;
}

public class ResponseFriendRequest : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

public class RequestFriendAccept : RequestBase
{
    public long targetUserId;
}

public class ResponseFriendAccept : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

public class RequestFriendReject : RequestBase
{
    public long targetUserId;
}

public class ResponseFriendReject : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

public class RequestFriendCancel : RequestBase
{
    public long targetUserId;
}

public class ResponseFriendCancel : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

public class RequestFriendDisolve : RequestBase
{
    public long targetUserId;
}

public class ResponseFriendDisolve : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

public class RequestFriendLike : RequestBase
{
    public long targetUserId;
}

public class ResponseFriendLike : ResponseBase
{
    public OtherProfileInfo otherProfile;
    public List<MissionInfo> missions;
}

public class RequestFriendSearch : RequestBase
{
    public string userCode;
}

public class ResponseFriendSearch : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}
