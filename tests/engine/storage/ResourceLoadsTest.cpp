// Tests of resources that are loaded in the background.
#include <atomic>
#include <thread>
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"

using namespace engine;

namespace {

// The kind shows which maker made a house and, for villas, whether there was a plan.
struct House : Object {
  std::string kind;
  explicit House(std::string kind) : kind(std::move(kind)) {}
};

// Worker threads make resources while the game runs, as in normal play. Other tests wait for each resource.
struct LoadsInRealTime : testing::Test {
  // GoogleTest creates a fixture for each test, so the flag is cleared again even if an
  // expectation fails.
  LoadsInRealTime() { Clock::isRealTime = true; }
  ~LoadsInRealTime() override { Clock::isRealTime = false; }
};

}  // namespace

// ---- order

static std::vector<std::string> builtTowers;  // paths
// The maker notes each path in a list that has no lock, so it must not run on several threads at
// once.
static const ResourceMaker towers("Test/Towers/*", [](const std::string& path) {
  builtTowers.push_back(path);
  return Owned<House>(new House("tower"));
});

TEST(ResourceLoads, TheHighestPriorityComesFirst) {
  // The list outlives a single test, so towers from earlier ones have to go first.
  builtTowers.clear();
  // The normal one is requested first, so plain order of requests would give the opposite list.
  const auto normal = Resources::LoadAsync<House>("Test/Towers/normal");
  const auto urgent = Resources::LoadAsync<House>("Test/Towers/urgent", LoadPriority::High);
  world::Frames();
  EXPECT_TRUE(normal->IsDone());
  EXPECT_TRUE(urgent->IsDone());
  EXPECT_EQ(builtTowers, (std::vector<std::string>{"Test/Towers/urgent", "Test/Towers/normal"}));
}

TEST(ResourceLoads, HaveNoResultUntilTheNextFrame) {
  const auto load = Resources::LoadAsync<House>("Test/Towers/a");
  EXPECT_FALSE(load->IsDone());
  EXPECT_FALSE(load->Result());
  world::Frames();
  EXPECT_TRUE(load->IsDone());
  EXPECT_TRUE(load->Result());
}

// ---- worker threads

static const ResourceMaker sheds(
    "Test/Sheds/*", [](const std::string& path) { return Owned<House>(new House(path)); }, ResourceSource::OnAnyThread);

TEST_F(LoadsInRealTime, ManyResourcesAreMadeByWorkerThreads) {
  // A shed's kind is its own path, so a result that reached the wrong request would be noticed.
  const auto path = [](int number) { return "Test/Sheds/" + std::to_string(number); };
  std::vector<Shared<ResourceRequest<House>>> loads;
  for (int i = 0; i < 200; ++i) loads.push_back(Resources::LoadAsync<House>(path(i)));
  EXPECT_TRUE(world::Await([&] { return std::ranges::all_of(loads, [](auto& load) { return load->IsDone(); }); }));
  for (int i = 0; i < 200; ++i) EXPECT_EQ(loads[size_t(i)]->Result()->kind, path(i));
}

TEST_F(LoadsInRealTime, GiveTheSameResourceAsLoadingAtOnce) {
  const auto load = Resources::LoadAsync<House>("Test/Sheds/a");
  // The request may still be waiting or already be at work here; either way, both calls must end
  // up with one and the same house.
  const Ref<House> neededAtOnce = Resources::Load<House>("Test/Sheds/a");
  EXPECT_TRUE(world::Await([&] { return load->IsDone(); }));
  EXPECT_EQ(load->Result(), neededAtOnce);
}

// ---- resources that are made from others

// Each villa is built on the main thread, from a plan that a worker thread draws. Without a plan, it becomes a hut.
namespace {
struct Plan : Object {};
}  // namespace
// Atomic, as worker threads write these while the test's thread reads them.
static std::atomic<int> drawnPlans = 0;
static std::atomic<std::thread::id> planThread;  // the thread that drew the last plan
static const ResourceMaker plans(
    "Test/Plans/*",
    [](const std::string&) {
      ++drawnPlans;
      planThread = std::this_thread::get_id();
      return Owned<Plan>(new Plan);
    },
    ResourceSource::OnAnyThread);
static const ResourceMaker missingPlan(
    "Test/Plans/missing", [](const std::string&) -> Owned<Plan> { return nullptr; }, ResourceSource::OnAnyThread);

// The folders are dropped: Test/Villas/Left/a and Test/Villas/Right/a both need Test/Plans/a.
static std::string PlanOf(const std::string& villa) { return "Test/Plans/" + BaseName(villa); }
static const ResourceMaker villas(
    "Test/Villas/*",
    [](const std::string& path) {
      // From, below, names the plan in advance, so a worker thread has dealt with it by the time
      // this asks for it.
      const bool hasPlan = bool(Resources::Load<Plan>(PlanOf(path)));
      return Owned<House>(new House(hasPlan ? "villa" : "hut"));
    },
    ResourceMaker::From<Plan>(&PlanOf));

TEST_F(LoadsInRealTime, AWorkerThreadMakesWhatAResourceIsMadeFrom) {
  drawnPlans = 0;
  const auto left = Resources::LoadAsync<House>("Test/Villas/Left/a");
  const auto right = Resources::LoadAsync<House>("Test/Villas/Right/a");
  EXPECT_TRUE(world::Await([&] { return left->IsDone() && right->IsDone(); }));
  EXPECT_EQ(left->Result()->kind, "villa");
  EXPECT_EQ(right->Result()->kind, "villa");
  EXPECT_EQ(drawnPlans, 1) << "both villas have the same plan";
  // A plan made only by the Load in the maker of villas would have been drawn on this thread.
  EXPECT_NE(planThread.load(), std::this_thread::get_id());
}

TEST_F(LoadsInRealTime, AResourceIsMadeEvenIfWhatItNeedsIsMissing) {
  const world::CapturedLog log;  // mentions the missing plan
  // PlanOf gives Test/Plans/missing, whose maker returns null, so the villa's maker falls back to
  // a hut.
  const auto load = Resources::LoadAsync<House>("Test/Villas/missing");
  EXPECT_TRUE(world::Await([&] { return load->IsDone(); }));
  EXPECT_EQ(load->Result()->kind, "hut");
}
