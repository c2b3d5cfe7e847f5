// The engine's world is one per process, so tests run one after the other.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
