#include <atomic>
#include <thread>
#include "engine/core/Assets.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"

using namespace engine;

namespace {
struct Board : Object {
  std::string text;
  explicit Board(std::string text) : text(std::move(text)) {}
};
struct Lamp : Component {};
std::atomic<int> made = 0;
std::vector<std::string> paintedStopSigns;

const ResourceMaker anySign(
    "Test/Signs/*",
    [](const std::string& path) -> Owned<Board> {
      if (path.ends_with("missing")) return nullptr;
      if (path.ends_with("broken")) throw std::runtime_error("no paint left");
      ++made;
      return Owned<Board>(new Board(path));
    },
    ResourceSource::OnAnyThread);
// A longer pattern, which takes precedence over the one above.
const ResourceMaker stopSign("Test/Signs/stop*", [](const std::string& path) {
  paintedStopSigns.push_back(path);
  return Owned<Board>(new Board("STOP"));
});
// Lists its resources for LoadAll, one of which doesn't exist.
const ResourceMaker badges(
    "Test/Badges/*",
    [](const std::string& path) -> Owned<Board> { return path.ends_with("lost") ? nullptr : Owned<Board>(new Board(path)); },
    ResourceSource::OnMainThread,
    [] {
      return std::vector<std::string>{"Test/Badges/b", "Test/Badges/lost", "Test/Badges/Old/a", "Test/BadgesToo"};
    });
// Reads the game's own shaders as texts, since the tests have no files.
const ResourceReader notes(".glsl", [](const std::string& text, const std::string&) { return Owned<Board>(new Board(text)); });
const ResourceMaker post("Test/Post", [](const std::string&) {
  auto post = SceneObject::CreateTemplate("post");
  post->Add<Lamp>();
  return post;
});
}  // namespace

TEST(Resources, AreCreatedOnceByTheBestMatchingMaker) {
  made = 0;
  Ref<Board> exit = Resources::Load<Board>("Test/Signs/exit");
  EXPECT_EQ(exit->text, "Test/Signs/exit");
  EXPECT_EQ(Resources::Load<Board>("Test/Signs/exit"), exit);
  EXPECT_EQ(made, 1);
  EXPECT_EQ(Resources::Load<Board>("Test/Signs/stop_left")->text, "STOP");
  Resources::Unload(exit);
  EXPECT_FALSE(exit);
  EXPECT_TRUE(Resources::Load<Board>("Test/Signs/exit"));
  EXPECT_EQ(made, 2);
}

TEST(Resources, MissingResourcesAreLoggedOnce) {
  world::CapturedLog log;
  for (int i = 0; i < 2; ++i) {
    EXPECT_FALSE(Resources::Load<Board>("Test/Signs/missing"));
    EXPECT_FALSE(Resources::Load<Board>("Test/Signs/broken"));
  }
  EXPECT_EQ(log.lines,
      (std::vector<std::string>{
          "warning: no resource Test/Signs/missing (Board)", "warning: no resource Test/Signs/broken (Board): no paint left"}));
  EXPECT_FALSE(Resources::CanLoad<Lamp>("Test/Signs/exit"));
}

TEST(Resources, LoadsInTheBackgroundByPriority) {
  paintedStopSigns.clear();
  const auto later = Resources::LoadAsync<Board>("Test/Signs/stop_later");
  const auto first = Resources::LoadAsync<Board>("Test/Signs/stop_first", LoadPriority::High);
  EXPECT_FALSE(first->IsDone());
  EXPECT_FALSE(first->Result());
  world::Frames(2);
  EXPECT_TRUE(later->IsDone());
  EXPECT_TRUE(later->Result());
  EXPECT_EQ(paintedStopSigns, (std::vector<std::string>{"Test/Signs/stop_first", "Test/Signs/stop_later"}));
}

TEST(Resources, LoadAComponentWithItsTemplate) {
  const auto lamp = Resources::LoadAsync<Lamp>("Test/Post");
  world::Frames(2);
  Ref<SceneObject> copy = lamp->Result()->object->Copy();
  EXPECT_TRUE(copy->Get<Lamp>());
  EXPECT_TRUE(copy->IsActive());
  EXPECT_FALSE(lamp->Result()->object->IsActive());
}

TEST(Resources, AreMadeOnOtherThreadsWhileTheGameRuns) {
  Clock::isRealTime = true;
  std::vector<Shared<ResourceRequest<Board>>> requests;
  for (int i = 0; i < 200; ++i) requests.push_back(Resources::LoadAsync<Board>("Test/Signs/" + std::to_string(i)));
  Ref<Board> atOnce = Resources::Load<Board>("Test/Signs/199");
  EXPECT_TRUE(world::Await([&] { return std::ranges::all_of(requests, [](auto& request) { return request->IsDone(); }); }));
  Clock::isRealTime = false;
  for (int i = 0; i < 200; ++i) EXPECT_EQ(requests[i]->Result()->text, "Test/Signs/" + std::to_string(i));
  EXPECT_TRUE(requests[199]->Result() == atOnce);
}

// Each house needs a plan, which is drawn on another thread, once for all houses that use it. The house itself is built on the main
// thread. Without a plan, it becomes a hut.
static std::atomic<int> drawnPlans = 0;
static std::thread::id drawnBy;
struct Plan : Object {};
static const ResourceMaker plans(
    "Test/Plan/*",
    [](const std::string& path) {
      if (path.ends_with("bad")) throw std::runtime_error("can't be drawn");
      ++drawnPlans;
      drawnBy = std::this_thread::get_id();
      return Owned<Plan>(new Plan);
    },
    ResourceSource::OnAnyThread);
static const ResourceMaker houses(
    "Test/House/*",
    [](const std::string& path) {
      const bool hasPlan = bool(Resources::Load<Plan>("Test/Plan/" + path.substr(path.rfind('/') + 1)));
      return Owned<Board>(new Board(hasPlan ? "house" : "hut"));
    },
    ResourceMaker::From<Plan>([](const std::string& path) { return "Test/Plan/" + path.substr(path.rfind('/') + 1); }));

TEST(Resources, CanDependOnResourcesFromOtherThreads) {
  Clock::isRealTime = true;
  drawnPlans = 0;
  const auto first = Resources::LoadAsync<Board>("Test/House/Left/a");
  const auto second = Resources::LoadAsync<Board>("Test/House/Right/a");
  const auto bad = Resources::LoadAsync<Board>("Test/House/bad");
  EXPECT_TRUE(world::Await([&] { return first->IsDone() && second->IsDone() && bad->IsDone(); }));
  Clock::isRealTime = false;
  EXPECT_EQ(drawnPlans, 1);
  EXPECT_NE(drawnBy, std::this_thread::get_id());
  EXPECT_EQ(first->Result()->text, "house");
  EXPECT_EQ(second->Result()->text, "house");
  EXPECT_EQ(bad->Result()->text, "hut");
}

TEST(Resources, UnloadWholeFolders) {
  const Ref<Board> inside = Resources::Load<Board>("Test/Signs/Old/a"), beside = Resources::Load<Board>("Test/Signs/Older");
  Resources::UnloadFolder("Test/Signs/Old");
  EXPECT_FALSE(inside);
  EXPECT_TRUE(beside);
  const Ref<Board> insideAgain = Resources::Load<Board>("Test/Signs/Old/a");
  EXPECT_EQ(insideAgain->text, "Test/Signs/Old/a");
  Resources::UnloadFolder("Test/Signs/Old/");
  EXPECT_FALSE(insideAgain);
}

TEST(Resources, LoadWholeFolders) {
  std::vector<Ref<Board>> badges = Resources::LoadAll<Board>("Test/Badges");
  ASSERT_EQ(badges.size(), 2u);  // sorted by path, without the missing one and the folder with a similar name
  EXPECT_EQ(badges[0]->text, "Test/Badges/Old/a");
  EXPECT_EQ(badges[1], Resources::Load<Board>("Test/Badges/b"));
  EXPECT_EQ(Resources::LoadAll<Lamp>("Test/").size(), 1u);
  EXPECT_EQ(Resources::LoadAll<Board>("shaders/").size(), ListAssets("shaders", ".glsl").size()) << "`notes` reads these files";
  EXPECT_TRUE(Resources::LoadAll<Board>("Test/Nothing").empty());
  EXPECT_TRUE(Resources::LoadAll<Board>("../src").empty()) << "a folder outside of the assets";
}
