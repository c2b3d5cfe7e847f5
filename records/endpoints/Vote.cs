using vosk;

namespace net;

public class RequestVoteStatus : RequestBase
{
    public string voteId;
}

public class ResponseVoteStatus : ResponseBase
{
    public List<VoteCandidateInfo> candidateStatus;
    public List<VoteInfo> voteStatus;
}

public class RequestVoteVoteCandidate : RequestBase
{
    public string candidateId;
    public int voteCount;
}

public class ResponseVoteVoteCandidate : ResponseBase
{
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public VoteInfo voteInfo;
    public int presentCount;
    public List<PresentInfo> presents;
}
