namespace Velmira.Tests;

public class FrameAllocationTests
{
    [Fact]
    public void A_frame_of_tweens_music_and_a_list_allocates_nothing()
    {
        using var host = new TestHost("Demo");
        // This component creates a new text whenever the playback time changes.
        host.Get("Main").Get<Demo>().Enabled = false;
        // The first frames may allocate memory that later ones reuse.
        host.RunFrames(120);
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();

        host.RunFrames(600);

        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);
    }
}
