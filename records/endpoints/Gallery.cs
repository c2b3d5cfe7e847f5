using vosk;

namespace net;

[Endpoint("gallery/receive")]
public class RequestGalleryReceive : RequestBase
{
    public string galleryId;
}

public partial class ResponseGalleryReceive : ResponseBase
{
    public string galleryId;
}

[Endpoint("gallery/receive_reward")]
public class RequestGalleryReceiveReward : RequestBase
{
    public string galleryId;
}

public partial class ResponseGalleryReceiveReward : ResponseBase
{
    public string galleryId;
    public int presentCount;
    public List<MissionInfo> missions;
}

[Endpoint("sound_collection/receive")]
public class RequestSoundCollectionReceive : RequestBase
{
    public string soundCollectionId;
}

public partial class ResponseSoundCollectionReceive : ResponseBase
{
    public string soundCollectionId;
}

[Endpoint("sound_collection/receive_reward")]
public class RequestSoundCollectionReceiveReward : RequestBase
{
    public string soundCollectionId;
}

public partial class ResponseSoundCollectionReceiveReward : ResponseBase
{
    public string soundCollectionId;
    public int presentCount;
}
