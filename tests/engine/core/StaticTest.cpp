/*
 * Checks that a Static behaves like the variable it wraps, and that Reset brings back the value it
 * was declared with, even after changes in place.
 */
#include "engine/core/Static.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;

static Static<int> lives{3};
static Static<std::vector<int>> scores{std::vector<int>{1, 2}};
static Static<std::string> label{"none"};
static Static<Ref<SceneObject>> instance;
static Static<Event<int>> Changed;
static void LogChange(int n) { eventLog += std::to_string(n); }

TEST(Static, IsUsedLikeAPlainVariable) {
  lives = 2;
  lives++;
  lives = lives - 2;
  scores = {4};
  label = "some";
  label += "thing";
  instance = SceneObject::Create("single");
  // 2, plus 1, minus 2.
  EXPECT_EQ(int(lives), 1);
  EXPECT_EQ(scores.size(), 1u);
  EXPECT_EQ(label, "something");
  EXPECT_EQ(instance->name, "single");
}

TEST(Static, HasItsInitialValueAgainAfterAReset) {
  lives = 2;
  scores.push_back(3);
  label = "some";
  instance = SceneObject::Create("single");
  Changed.Add<&LogChange>();
  Reset();
  // Raised after the reset on purpose: a listener that survived would log "5".
  Changed(5);
  EXPECT_EQ(int(lives), 3);
  EXPECT_EQ(scores, (std::vector<int>{1, 2}));
  EXPECT_EQ(label, "none");
  EXPECT_FALSE(instance);
  EXPECT_EQ(TakeEventLog(), "") << "the event still has a listener";
}
