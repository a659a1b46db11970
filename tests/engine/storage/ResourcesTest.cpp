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

const ResourceMaker anySign(
    "Test/Signs/*",
    [](const std::string& path) -> Owned<Board> {
      if (path.ends_with("missing")) return nullptr;
      if (path.ends_with("broken")) throw std::runtime_error("no paint left");
      ++made;
      return Owned<Board>(new Board(path));
    },
    ResourceSource::OnAnyThread);
const ResourceMaker stopSign("Test/Signs/stop*", [](const std::string&) { return Owned<Board>(new Board("STOP")); });
const ResourceMaker badges(
    "Test/Badges/*",
    [](const std::string& path) -> Owned<Board> { return path.ends_with("lost") ? nullptr : Owned<Board>(new Board(path)); },
    ResourceSource::OnMainThread,
    [] {
      return std::vector<std::string>{"Test/Badges/b", "Test/Badges/lost", "Test/Badges/Old/a", "Test/BadgesToo"};
    });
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
  auto late = Resources::LoadAsync<Board>("Test/Signs/late");
  auto lamp = Resources::LoadAsync<Lamp>("Test/Post", LoadPriority::High);
  EXPECT_FALSE(lamp->IsDone());
  EXPECT_FALSE(lamp->Result());
  world::Frames(2);
  EXPECT_TRUE(late->IsDone());
  EXPECT_TRUE(late->Result());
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

// The slow part is created on another thread, once for all resources that use it; the rest on the main thread.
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
  auto first = Resources::LoadAsync<Board>("Test/House/Left/a"), second = Resources::LoadAsync<Board>("Test/House/Right/a"),
       bad = Resources::LoadAsync<Board>("Test/House/bad");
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
  EXPECT_EQ(Resources::Load<Board>("Test/Signs/Old/a")->text, "Test/Signs/Old/a");
}

TEST(Resources, LoadWholeFolders) {
  std::vector<Ref<Board>> badges = Resources::LoadAll<Board>("Test/Badges");
  ASSERT_EQ(badges.size(), 2u);  // sorted by path, without the missing one and the folder with a similar name
  EXPECT_EQ(badges[0]->text, "Test/Badges/Old/a");
  EXPECT_EQ(badges[1], Resources::Load<Board>("Test/Badges/b"));
  EXPECT_EQ(Resources::LoadAll<Lamp>("Test/").size(), 1u);
  EXPECT_EQ(Resources::LoadAll<Board>("shaders/").size(), ListAssets("shaders", ".glsl").size());  // files
  EXPECT_TRUE(Resources::LoadAll<Board>("Test/Nothing").empty());
  EXPECT_TRUE(Resources::LoadAll<Board>("../src").empty());
}
