// The engine's state is static, so tests can't run in parallel.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
