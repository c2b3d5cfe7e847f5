using vosk;

namespace net;

[Endpoint("vote/status")]
public class RequestVoteStatus : RequestBase
{
    public string voteId;
}

public partial class ResponseVoteStatus : ResponseBase
{
    public List<VoteCandidateInfo> candidateStatus;
    public List<VoteInfo> voteStatus;
}

[Endpoint("vote/vote_candidate")]
public class RequestVoteVoteCandidate : RequestBase
{
    public string candidateId;
    public int voteCount;
}

public partial class ResponseVoteVoteCandidate : ResponseBase
{
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public VoteInfo voteInfo;
    public int presentCount;
    public List<PresentInfo> presents;
}
