using vosk;

namespace net;

[Endpoint("friend/get_list")]
public class RequestFriendGetList : RequestBase;

public partial class ResponseFriendGetList : ResponseBase
{
    public List<OtherProfileInfo> friends;
}

[Endpoint("friend/request")]
public class RequestFriendRequest : RequestBase
{
    public long targetUserId;
}

public partial class ResponseFriendRequest : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

[Endpoint("friend/accept")]
public class RequestFriendAccept : RequestBase
{
    public long targetUserId;
}

public partial class ResponseFriendAccept : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

[Endpoint("friend/reject")]
public class RequestFriendReject : RequestBase
{
    public long targetUserId;
}

public partial class ResponseFriendReject : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

[Endpoint("friend/cancel")]
public class RequestFriendCancel : RequestBase
{
    public long targetUserId;
}

public partial class ResponseFriendCancel : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

[Endpoint("friend/disolve")]
public class RequestFriendDisolve : RequestBase
{
    public long targetUserId;
}

public partial class ResponseFriendDisolve : ResponseBase
{
    public int state;
    public OtherProfileInfo otherProfile;
}

[Endpoint("friend/like")]
public class RequestFriendLike : RequestBase
{
    public long targetUserId;
}

public partial class ResponseFriendLike : ResponseBase
{
    public OtherProfileInfo otherProfile;
    public List<MissionInfo> missions;
}

[Endpoint("friend/search")]
public class RequestFriendSearch : RequestBase
{
    public string userCode;
}

public partial class ResponseFriendSearch : ResponseBase
{
    /// <summary>1 if a player was found.</summary>
    public int state;
    public OtherProfileInfo otherProfile;
}
