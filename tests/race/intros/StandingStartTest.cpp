// Standing starts: the countdown, and the rev-counter game that decides how well the car gets away.
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioManager.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/intros/CountdownRaceIntro.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/Picture.h"
#include "tests/race/TachoDial.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {

// A race whose simulated player holds the needle of the rev counter at a given value.
struct TachoRace : WholeRace {
  std::vector<HUD_EVENT_TYPE> heard;
  float needle = 0;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::raceTachoUpdate) needle = event.eventParam;
    else if (heard.empty() || heard.back() != event.eventType) heard.push_back(event.eventType);
  });
  TachoRace() : WholeRace({.rivals = 1}) { race->useAIPlayer = false; }
  ~TachoRace() { Input::ReleaseAll(); }
  bool Heard(HUD_EVENT_TYPE type) const { return std::ranges::find(heard, type) != heard.end(); }
  CarUpgradeData& Data() { return *Player().carUpgradeData; }

  void LoadAndStart() {
    Load();
    race->StartRace();
    EXPECT_EQ(race->EngineState(), raceIntro);
  }
  // Presses the screen for the first time; the countdown waits for that.
  static void StartCountdown() { Input::TouchDown(1, {100, 100}); }
  static constexpr int maxFramesOfCountdown = 900;  // 15 s, more than any countdown takes

  // Presses a key, or the screen, whenever the needle is below the target. Returns the time in s until the race runs.
  float HoldNeedleAt(float target, Key key = Key::None) {
    float time = 0;
    for (; race->EngineState() == raceIntro && time < 20; time += 1 / 60.f) {
      SetPressed(key, needle < target);
      world::Frames(1, 1 / 60.);
    }
    SetPressed(key, false);  // otherwise the finger would steer
    return time;
  }

 private:
  void SetPressed(Key key, bool isDown) {
    if (isDown == std::exchange(isPressed, isDown)) return;
    const bool isTouch = key == Key::None;
    if (isTouch && isDown) Input::TouchDown(1, {100, 100});
    else if (isTouch) Input::TouchUp(1);
    else if (isDown) Input::KeyDown(key);
    else Input::KeyUp(key);
  }
  bool isPressed = false;
};

}  // namespace

TEST(Tacho, JudgesTheNeedle) {
  using enum TachoResult;
  const TachoDial dial({.greenStart = .5f, .greenSize = .2f, .redLeft = .1f, .redRight = .1f});
  const auto judge = [](const TachoDial& dial, float needle) { return TachoExtensions::GetTachoInputResult(&dial, needle); };
  for (const float needle : {.5f, .7f}) EXPECT_EQ(judge(dial, needle), Perfect) << needle;
  for (const float needle : {.45f, .79f}) EXPECT_EQ(judge(dial, needle), Good) << needle;
  for (const float needle : {.39f, .81f}) EXPECT_EQ(judge(dial, needle), None) << needle;
  EXPECT_EQ(judge(TachoDial({.greenStart = .5f, .greenSize = .2f}), .45f), None) << "beside a green zone without red zones";
  EXPECT_EQ(judge(TachoDial({.greenStart = 0, .greenSize = .2f}), 0), Perfect) << "at the lower end of the dial";
  EXPECT_EQ(judge(TachoDial({.greenStart = .9f, .greenSize = .3f, .redRight = .5f}), 1), Perfect) << "at the upper end of the dial";
  EXPECT_EQ(TachoExtensions::GetTachoInputResult(nullptr, .5f), None) << "without a dial";
}

// Holds the needle at a value during the countdown, and checks the start. Returns how far the car has come after 4 s, in m.
static float StartAndMeasure(TachoRace& whole, TachoResult expectedResult, float needle, Key key) {
  constexpr float initialDelay = .15f, countdown = 5.3f;  // s
  constexpr float maxMovement = .3f;                      // m during the countdown
  const Transform& rival = *whole.race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform();
  const Vector3 grid = GameEngine::CarPosition(), rivalsGrid = rival.Position();
  EXPECT_NEAR(whole.HoldNeedleAt(needle, key), initialDelay + countdown, .3f);
  EXPECT_EQ(whole.race->EngineState(), running);
  EXPECT_LT(Distance(GameEngine::CarPosition(), grid), maxMovement);
  EXPECT_LT(Distance(rival.Position(), rivalsGrid), maxMovement) << "the rivals don't wait for the countdown";

  const bool expectsBoost = expectedResult != TachoResult::None;
  EXPECT_EQ(LevelGoalCheck::TachoResult(), expectedResult);
  EXPECT_EQ(whole.Heard(HUD_EVENT_TYPE::raceTachoResult), expectsBoost);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceStartCountdownEnd)) << "the dial isn't told to disappear";
  world::Play(1);
  EXPECT_EQ(whole.Player().Handling()->IsBoosting(), expectsBoost);
  EXPECT_TRUE(whole.Player().allowBoost);
  world::Play(3);
  return Distance(GameEngine::CarPosition(), grid);
}

TEST(StandingStart, TheRevsDecideTheLaunch) {
  const auto aimFor = [](const CarUpgradeData& dial, TachoResult result) {
    if (result == TachoResult::Good) return dial.TachoGreenStart() - dial.TachoRedLeftSize() * .8f;
    if (result == TachoResult::Perfect) return dial.TachoGreenStart() + dial.TachoGreenSize() / 2;
    return .2f;
  };
  std::vector<float> distances;  // m
  // Each start uses another control, to try all three.
  for (const auto& [result, key] :
      {std::pair(TachoResult::None, Key::None), {TachoResult::Good, Key::Up}, {TachoResult::Perfect, Key::Space}}) {
    SCOPED_TRACE(testing::PrintToString(result));
    Reset();
    TachoRace whole;
    whole.LoadAndStart();
    distances.push_back(StartAndMeasure(whole, result, aimFor(whole.Data(), result), key));
  }
  EXPECT_GT(distances[1], distances[0] + 5);
  EXPECT_GT(distances[2], distances[1] + 5);
}

TEST(StandingStart, ShowsTheCarFirstUnlessThePlayerTaps) {
  for (const bool isInHurry : {false, true}) {
    Reset();
    TachoRace whole;
    whole.LoadAndStart();
    if (isInHurry) whole.StartCountdown();
    world::Frames(60, 1 / 60.);
    EXPECT_EQ(whole.Heard(HUD_EVENT_TYPE::raceTachoStart), isInHurry);
    world::Play(1);
    EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoStart));
  }
}

TEST(StandingStart, ShowsTheCountdown) {
  TachoRace whole;
  whole.LoadAndStart();
  whole.StartCountdown();
  const auto numbers = SceneObject::FindInScenes<TachoGameRaceIntro>()->m_CountdowNumbers;
  const Camera& camera = *whole.race->Camera()->Camera();
  std::vector<std::string> shown;
  float tallest = 0;  // share of the picture's height
  for (int frames = 0; frames < whole.maxFramesOfCountdown && shown.size() < 4; ++frames) {
    world::Frames(1, 1 / 60.);
    for (const Ref<SceneObject>& number : numbers) {
      if (!number->IsActive()) continue;
      if (shown.empty() || shown.back() != number->name) shown.push_back(number->name);
      const Bounds bounds = number->Get<Renderer>(Scope::Descendants)->WorldBounds();
      const Vector3 toTop = Vector3Up * bounds.extents.y;
      const float top = camera.WorldToViewport(bounds.center + toTop).y, bottom = camera.WorldToViewport(bounds.center - toTop).y;
      EXPECT_LT(top, 1);
      tallest = std::max(tallest, top - bottom);
    }
  }
  EXPECT_THAT(shown, testing::ElementsAre("Three", "Two", "One", "Go"));
  EXPECT_GT(tallest, .4f);
}

TEST(StandingStart, AVoiceCountsDown) {
  KovraAudio::AudioManager::Initialize();
  TachoRace whole;
  whole.LoadAndStart();
  whole.StartCountdown();
  auto& sounds = Data_Audio::sounds();
  const std::pair<const char*, Row<DAudio>> words[] = {{"Three", sounds.UIGameCountdown3()}, {"Two", sounds.UIGameCountdown2()},
      {"One", sounds.UIGameCountdown1()}, {"Go", sounds.UIGameCountdownGo()}};
  std::vector<std::string> spoken;
  for (int frames = 0; frames < whole.maxFramesOfCountdown && spoken.size() < 4; ++frames) {
    world::Frames(1, 1 / 60.);
    for (const auto& [word, sound] : words)
      if (sound->IsPlaying() && std::ranges::find(spoken, word) == spoken.end()) spoken.push_back(word);
  }
  EXPECT_THAT(spoken, testing::ElementsAre("Three", "Two", "One", "Go"));
}

TEST(StandingStart, CountsDownWithoutTheRevCounterGame) {
  TachoRace whole;
  whole.rules.introType = "countdown";
  whole.LoadAndStart();
  const Camera& camera = *whole.race->Camera()->Camera();
  const Ref<SceneObject> numbers = SceneObject::FindInScenes<CountdownRaceIntro>()->m_StartingNumbersParent;
  std::vector<std::string> shown;
  for (int frames = 0; frames < 360; ++frames) {
    world::Frames(1, 1 / 60.);
    for (const Ref<Renderer>& number : numbers->All<Renderer>(Scope::Descendants)) {
      const Vector3 viewportPosition = camera.WorldToViewport(number->WorldBounds().center);
      const bool isPassed = viewportPosition.z < 2.5f;  // m; the car drives through the last number
      EXPECT_TRUE(isPassed || DistanceToEdge(viewportPosition) > .1f) << number->object->name;
      if (shown.empty() || shown.back() != number->object->name) shown.push_back(number->object->name);
    }
  }
  EXPECT_THAT(shown, testing::ElementsAre("Three", "Two", "One", "Go"));
  EXPECT_EQ(whole.race->EngineState(), running);
}

TEST(StandingStart, CanBeRestartedDuringTheCountdown) {
  TachoRace whole;
  whole.LoadAndStart();
  const auto isCounting = [] {
    return std::ranges::any_of(SceneObject::FindInScenes<TachoGameRaceIntro>()->m_CountdowNumbers, &SceneObject::IsActive);
  };
  whole.StartCountdown();
  for (int frames = 0; frames < whole.maxFramesOfCountdown && !isCounting(); ++frames) world::Frames(1, 1 / 60.);
  EXPECT_TRUE(isCounting());
  world::CapturedLog log;
  whole.race->Reset();
  world::Frames(5);
  EXPECT_FALSE(log.Has("TachoGame")) << "the intro still uses the destroyed car";
  EXPECT_FALSE(isCounting());
}

TEST(StandingStart, DevelopersCanOverrideTheDial) {
  TachoGameRaceIntro::DialOverride = MakeShared<TachoDial>(TachoZones{.greenStart = .15f, .greenSize = .1f});
  TachoRace whole;
  whole.LoadAndStart();
  ASSERT_GT(whole.Data().TachoGreenStart(), .3f);
  whole.HoldNeedleAt(.2f);
  EXPECT_EQ(LevelGoalCheck::TachoResult(), TachoResult::Perfect);
}

TEST(StandingStart, WaitsForTheFirstPress) {
  TachoRace whole;
  whole.LoadAndStart();
  world::Play(12);
  EXPECT_EQ(whole.race->EngineState(), raceIntro);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::hudActivate)) << "the HUD, which contains the dial, isn't shown";
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoShowThumbIndicator));
  EXPECT_FALSE(whole.Heard(HUD_EVENT_TYPE::raceTachoHideThumbIndicator));
}

// The tutorial comes before the first rev-counter game. If no popup explains the game, the tutorial ends by itself.
TEST(StandingStart, BeginsWithTheTutorialOnce) {
  TachoRace whole;
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Tacho, 0, {.forceIfLess = true});
  whole.LoadAndStart();
  world::Play(1);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoTutorialStart));
  world::Play(3);
  EXPECT_TRUE(whole.Heard(HUD_EVENT_TYPE::raceTachoTutorialEnd));
  whole.HoldNeedleAt(.5f);
  EXPECT_EQ(whole.race->EngineState(), running);
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Tacho));
}

TEST(StandingStart, AnUnknownIntroDoesNotStopTheRace) {
  for (const char* intro : {"", "COUNTDOWN", "nobody made this one"}) {
    Reset();
    TachoRace whole;
    whole.rules.introType = intro;
    whole.Load();
    whole.race->StartRace();
    EXPECT_TRUE(whole.PlayUntil(running, 8)) << intro;
  }
}
