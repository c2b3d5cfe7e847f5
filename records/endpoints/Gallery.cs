using vosk;

namespace net;

public class RequestGalleryReceive : RequestBase
{
    public string galleryId;
}

public class ResponseGalleryReceive : ResponseBase
{
    public string galleryId;
}

public class RequestGalleryReceiveReward : RequestBase
{
    public string galleryId;
}

public class ResponseGalleryReceiveReward : ResponseBase
{
    public string galleryId;
    public List<MissionInfo> missions;
}

public class RequestSoundCollectionReceive : RequestBase
{
    public string soundCollectionId;
}

public class ResponseSoundCollectionReceive : ResponseBase
{
    public string soundCollectionId;
}

public class RequestSoundCollectionReceiveReward : RequestBase
{
    public string soundCollectionId;
}

public class ResponseSoundCollectionReceiveReward : ResponseBase
{
    public string soundCollectionId;
}
