// The countdown of standing starts.
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/intros/CountdownRaceIntro.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "tests/race/Picture.h"
#include "tests/race/intros/TachoRace.h"
using namespace engine;
using namespace KovraEngine;

static const std::vector<std::string> countdownWords{"Three", "Two", "One", "Go"};

// ---- with the rev-counter game

namespace {
struct TachoCountdown : testing::Test {
  TachoRace whole;

  TachoCountdown() {
    whole.LoadAndStart();
    whole.StartCountdown();
  }
  static std::vector<Ref<SceneObject>> ShownNumbers() {
    std::vector<Ref<SceneObject>> numbers = SceneObject::FindInScenes<TachoGameRaceIntro>()->m_CountdowNumbers;
    std::erase_if(numbers, [](const Ref<SceneObject>& number) { return !number->IsActive(); });
    return numbers;
  }
};
}  // namespace

TEST_F(TachoCountdown, ShowsItsNumbersInOrder) {
  std::vector<std::string> shown;
  const auto areAllShown = [&] {
    for (const Ref<SceneObject>& number : ShownNumbers())
      if (shown.empty() || shown.back() != number->name) shown.push_back(number->name);
    return shown.size() == countdownWords.size();
  };
  whole.PlayUntil(areAllShown, whole.maxCountdown);
  EXPECT_EQ(shown, countdownWords);
}

TEST_F(TachoCountdown, ShowsLargeNumbersThatFitIntoThePicture) {
  const Camera& camera = *whole.race->Camera()->Camera();
  float tallest = 0;  // share of the picture's height
  bool isGoShown = false;
  const auto measureNumbers = [&] {
    for (const Ref<SceneObject>& number : ShownNumbers()) {
      const Bounds bounds = number->Get<Renderer>(Scope::Descendants)->WorldBounds();
      const Vector3 toTop = Vector3Up * bounds.extents.y;
      const float top = camera.WorldToViewport(bounds.center + toTop).y;
      const float bottom = camera.WorldToViewport(bounds.center - toTop).y;
      EXPECT_LT(top, 1) << number->name;
      tallest = std::max(tallest, top - bottom);
      isGoShown |= number->name == "Go";
    }
    return isGoShown;
  };
  ASSERT_TRUE(whole.PlayUntil(measureNumbers, whole.maxCountdown));
  EXPECT_GT(tallest, .4f);
}

TEST_F(TachoCountdown, CanBeInterruptedByARestart) {
  ASSERT_TRUE(whole.PlayUntil([] { return !ShownNumbers().empty(); }, whole.maxCountdown));
  const world::CapturedLog log;
  whole.race->Reset();
  world::Frames(5);
  EXPECT_FALSE(log.Has("TachoGame")) << "the intro still uses the destroyed car";
  EXPECT_TRUE(ShownNumbers().empty());
}

TEST(Countdown, IsSpoken) {
  KovraAudio::AudioManager::Initialize();
  TachoRace whole;
  whole.LoadAndStart();
  whole.StartCountdown();
  auto& sounds = Data_Audio::sounds();
  const std::pair<std::string, Row<DAudio>> soundsOfWords[] = {
      {"Three", sounds.UIGameCountdown3()},
      {"Two", sounds.UIGameCountdown2()},
      {"One", sounds.UIGameCountdown1()},
      {"Go", sounds.UIGameCountdownGo()},
  };
  std::vector<std::string> spoken;
  const auto areAllSpoken = [&] {
    for (const auto& [word, sound] : soundsOfWords)
      if (sound->IsPlaying() && std::ranges::find(spoken, word) == spoken.end()) spoken.push_back(word);
    return spoken.size() == countdownWords.size();
  };
  whole.PlayUntil(areAllSpoken, whole.maxCountdown);
  EXPECT_EQ(spoken, countdownWords);
}

// ---- without the rev-counter game

TEST(Countdown, StandsOnTheRoadWithoutTheRevCounterGame) {
  TachoRace whole;
  whole.rules.introType = "countdown";
  whole.LoadAndStart();
  const Camera& camera = *whole.race->Camera()->Camera();
  const Ref<SceneObject> numbers = SceneObject::FindInScenes<CountdownRaceIntro>()->m_StartingNumbersParent;
  std::vector<std::string> shown;
  for (float time = 0; time < 6; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    for (const Ref<Renderer>& number : numbers->All<Renderer>(Scope::Descendants)) {
      const std::string& name = number->object->name;
      if (shown.empty() || shown.back() != name) shown.push_back(name);
      const Vector3 viewportPosition = camera.WorldToViewport(number->WorldBounds().center);
      const bool isPassed = viewportPosition.z < 2.5f;  // m; the car drives through the last number
      EXPECT_TRUE(isPassed || DistanceToEdge(viewportPosition) > .1f) << name << " isn't in the picture";
    }
  }
  EXPECT_EQ(shown, countdownWords);
  EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);
}
