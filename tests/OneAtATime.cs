// There is only one instance of the engine per process, so tests can't run in parallel.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
