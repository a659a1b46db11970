/*
 * Checks that queued work is finished before its pool is gone, that functions handed to the main
 * thread by a worker wait for the next frame, and that exceptions end a task as failed.
 */
#include "engine/core/Task.h"
#include "tests/World.h"
using namespace engine;

TEST(WorkerPool, WorkHandsItsResultsOverInTheNextFrame) {
  std::string results;
  {
    // A single worker takes the jobs in the order of the queue; with more of them, "012" would not
    // be certain.
    WorkerPool pool("Test", 1);
    for (int i = 0; i < 3; ++i) {
      const auto addNumber = [&results, i] { results += std::to_string(i); };
      pool.Run([addNumber] { MainThread::Run(addNumber); });
    }
  }  // the destructor waits until the queue is empty
  EXPECT_EQ(results, "");
  world::Frames();
  EXPECT_EQ(results, "012");
}

TEST(MainThread, RunsFunctionsAtOnceIfItIsTheCaller) {
  bool hasRun = false;
  MainThread::Run([&] { hasRun = true; });
  EXPECT_TRUE(hasRun);
}

TEST(Task, EndsWithAnyException) {
  WorkerPool pool("Test", 1);
  // An int is not a std::exception, so a handler for that type alone would miss it.
  const Shared<Task<>> task = StartTask<void>(pool, [] { throw 5; });
  task->Wait();
  EXPECT_TRUE(task->IsFailed());
}
