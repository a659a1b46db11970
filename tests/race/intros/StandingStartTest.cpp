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
#include "tests/race/TachoDial.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {

// A race whose simulated player holds the needle of the rev counter at a given value.
struct Start : WholeRace {
  std::vector<HUD_EVENT_TYPE> heard;
  float needle = 0;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::raceTachoUpdate) needle = event.eventParam;
    else if (heard.empty() || heard.back() != event.eventType) heard.push_back(event.eventType);
  });
  Start() : WholeRace({.rivals = 1}) { race->useAIPlayer = false; }
  ~Start() { Input::ReleaseAll(); }
  bool Heard(HUD_EVENT_TYPE type) const { return std::ranges::find(heard, type) != heard.end(); }
  CarUpgradeData& Data() { return *Player().carUpgradeData; }

  void Begin() {
    Load();
    race->StartRace();
    EXPECT_EQ(race->EngineState(), raceIntro);
  }
  float HoldNeedleAt(float target, Key key = Key::None) {  // with a key, or by touch; returns the time in s until the race runs
    bool isDown = false;
    const auto press = [&](bool down) {
      if (down == isDown) return;
      isDown = down;
      const bool hasKey = key != Key::None;
      if (isDown && hasKey) Input::KeyDown(key);
      else if (isDown) Input::TouchDown(1, {100, 100});
      else if (hasKey) Input::KeyUp(key);
      else Input::TouchUp(1);
    };
    float time = 0;
    for (; race->EngineState() == raceIntro && time < 20; time += 1 / 60.f) {
      press(needle < target);
      world::Frames(1, 1 / 60.);
    }
    press(false);  // otherwise the finger would steer
    return time;
  }
};

}  // namespace

TEST(Tacho, JudgesTheNeedle) {
  using enum TachoResult;
  const TachoDial dial(.5f, .2f, .1f, .1f);  // green from .5 to .7, red from .4 and to .8
  const auto judge = [](const TachoDial& dial, float needle) { return TachoExtensions::GetTachoInputResult(&dial, needle); };
  for (const float needle : {.5f, .7f}) EXPECT_EQ(judge(dial, needle), Perfect) << needle;
  for (const float needle : {.45f, .79f}) EXPECT_EQ(judge(dial, needle), Good) << needle;
  for (const float needle : {.39f, .81f}) EXPECT_EQ(judge(dial, needle), None) << needle;
  EXPECT_EQ(judge(TachoDial(.5f, .2f, 0, 0), .45f), None) << "beside a green zone without red zones";
  EXPECT_EQ(judge(TachoDial(0, .2f, 0, 0), 0), Perfect) << "at the lower end of the dial";
  EXPECT_EQ(judge(TachoDial(.9f, .3f, 0, .5f), 1), Perfect) << "at the upper end of the dial";
  EXPECT_EQ(TachoExtensions::GetTachoInputResult(nullptr, .5f), None) << "without a dial";
}

TEST(StandingStart, TheRevsDecideTheLaunch) {
  std::map<TachoResult, float> distances;
  for (TachoResult result : {TachoResult::None, TachoResult::Good, TachoResult::Perfect}) {
    Reset();
    Start start;
    start.Begin();
    const CarUpgradeData& dial = start.Data();
    const float green = dial.TachoGreenStart();
    float aim = .2f;
    Key key = Key::None;
    if (result == TachoResult::Good) {
      aim = green - dial.TachoRedLeftSize() * .8f;
      key = Key::Up;
    } else if (result == TachoResult::Perfect) {
      aim = green + dial.TachoGreenSize() / 2;
      key = Key::Space;
    }
    const Vector3 grid = GameEngine::CarPosition();
    const Vector3 rival = start.race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform()->Position();
    const float time = start.HoldNeedleAt(aim, key);
    ASSERT_EQ(start.race->EngineState(), running);
    EXPECT_NEAR(time, .15f + 5.3f, .3f);  // initial delay and countdown
    EXPECT_LT(Distance(GameEngine::CarPosition(), grid), .3f);
    // The rivals wait, too.
    EXPECT_LT(Distance(start.race->CarManager()->GetRivalCarNonAlloc(0)->object->Transform()->Position(), rival), .3f);
    EXPECT_EQ(LevelGoalCheck::TachoResult(), result);
    EXPECT_EQ(start.Heard(HUD_EVENT_TYPE::raceTachoResult), result != TachoResult::None);
    EXPECT_TRUE(start.Heard(HUD_EVENT_TYPE::raceStartCountdownEnd)) << "the dial isn't told to disappear";
    world::Play(1);
    EXPECT_EQ(start.Player().Handling()->IsBoosting(), result != TachoResult::None);
    EXPECT_TRUE(start.Player().allowBoost);
    world::Play(3);
    distances[result] = Distance(GameEngine::CarPosition(), grid);
  }
  EXPECT_GT(distances[TachoResult::Good], distances[TachoResult::None] + 5);
  EXPECT_GT(distances[TachoResult::Perfect], distances[TachoResult::Good] + 5);
}

TEST(StandingStart, ShowsTheCarFirstUnlessThePlayerTaps) {
  for (const bool isInHurry : {false, true}) {
    Reset();
    Start start;
    start.Begin();
    if (isInHurry) Input::TouchDown(1, {100, 100});
    world::Frames(60, 1 / 60.);
    EXPECT_EQ(start.Heard(HUD_EVENT_TYPE::raceTachoStart), isInHurry);
    world::Play(1);
    EXPECT_TRUE(start.Heard(HUD_EVENT_TYPE::raceTachoStart));
  }
}

TEST(StandingStart, CountsDown) {
  KovraAudio::AudioManager::Initialize();
  Start start;
  start.Begin();
  Input::TouchDown(1, {100, 100});
  const auto numbers = SceneObject::FindInScenes<TachoGameRaceIntro>()->m_CountdowNumbers;
  std::vector<std::string> shown;
  std::vector<int> spokenWords;
  float tallest = 0;  // of the picture's height
  const Camera& camera = *start.race->Camera()->Camera();
  for (int frames = 0; frames < 900 && shown.size() < 4; ++frames) {
    world::Frames(1, 1 / 60.);
    auto& sounds = Data_Audio::sounds();
    const Row<DAudio> words[] = {
        sounds.UIGameCountdownGo(), sounds.UIGameCountdown1(), sounds.UIGameCountdown2(), sounds.UIGameCountdown3()};
    for (int word = 0; word < 4; ++word)
      if (words[word]->IsPlaying() && std::ranges::find(spokenWords, word) == spokenWords.end()) spokenWords.push_back(word);
    for (const Ref<SceneObject>& number : numbers) {
      if (!number->IsActive()) continue;
      if (shown.empty() || shown.back() != number->name) shown.push_back(number->name);
      const Bounds bounds = number->Get<Renderer>(Scope::Descendants)->WorldBounds();
      const auto height = [&](float side) {
        return camera.WorldToViewport(bounds.center + Vector3Up * (side * bounds.extents.y)).y;
      };
      EXPECT_LT(height(1), 1);
      tallest = std::max(tallest, height(1) - height(-1));
    }
  }
  EXPECT_THAT(shown, testing::ElementsAre("Three", "Two", "One", "Go"));
  EXPECT_THAT(spokenWords, testing::ElementsAre(3, 2, 1, 0));
  EXPECT_GT(tallest, .4f);
}

TEST(StandingStart, CountsDownWithoutTheRevCounterGame) {
  Start start;
  start.rules.introType = "countdown";
  start.Begin();
  const Camera& camera = *start.race->Camera()->Camera();
  const Ref<SceneObject> numbers = SceneObject::FindInScenes<CountdownRaceIntro>()->m_StartingNumbersParent;
  std::vector<std::string> shown;
  for (int frames = 0; frames < 360; ++frames) {
    world::Frames(1, 1 / 60.);
    for (const Ref<Renderer>& number : numbers->All<Renderer>(Scope::Descendants)) {
      const Vector3 viewportPosition = camera.WorldToViewport(number->WorldBounds().center);
      const bool isPassed = viewportPosition.z < 2.5f;  // m; the car drives through the last number
      EXPECT_TRUE(isPassed || (std::abs(viewportPosition.x - .5f) < .3f && std::abs(viewportPosition.y - .5f) < .4f))
          << number->object->name;
      if (shown.empty() || shown.back() != number->object->name) shown.push_back(number->object->name);
    }
  }
  EXPECT_THAT(shown, testing::ElementsAre("Three", "Two", "One", "Go"));
  EXPECT_EQ(start.race->EngineState(), running);
}

TEST(StandingStart, CanBeRestartedDuringTheCountdown) {
  Start start;
  start.Begin();
  const auto isCounting = [] {
    return std::ranges::any_of(SceneObject::FindInScenes<TachoGameRaceIntro>()->m_CountdowNumbers, &SceneObject::IsActive);
  };
  Input::TouchDown(1, {100, 100});
  for (int frames = 0; frames < 900 && !isCounting(); ++frames) world::Frames(1, 1 / 60.);
  EXPECT_TRUE(isCounting());
  world::CapturedLog log;
  start.race->Reset();
  world::Frames(5);
  EXPECT_FALSE(log.Has("TachoGame")) << "the intro still uses the destroyed car";
  EXPECT_FALSE(isCounting());
}

TEST(StandingStart, DevelopersCanOverrideTheDial) {
  TachoGameRaceIntro::DialOverride = MakeShared<TachoDial>(.15f, .1f, 0, 0);
  Start start;
  start.Begin();
  ASSERT_GT(start.Data().TachoGreenStart(), .3f);
  start.HoldNeedleAt(.2f);
  EXPECT_EQ(LevelGoalCheck::TachoResult(), TachoResult::Perfect);
}

TEST(StandingStart, WaitsForTheFirstPress) {
  Start start;
  start.Begin();
  world::Play(12);
  EXPECT_EQ(start.race->EngineState(), raceIntro);
  EXPECT_TRUE(start.Heard(HUD_EVENT_TYPE::hudActivate)) << "the HUD, which contains the dial, isn't shown";
  EXPECT_TRUE(start.Heard(HUD_EVENT_TYPE::raceTachoShowThumbIndicator));
  EXPECT_FALSE(start.Heard(HUD_EVENT_TYPE::raceTachoHideThumbIndicator));
}

// The tutorial comes before the first game. Without a popup that explains the game, it ends by itself.
TEST(StandingStart, BeginsWithTheTutorialOnce) {
  Start start;
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Tacho, 0, {.forceIfLess = true});
  start.Begin();
  world::Play(1);
  EXPECT_TRUE(start.Heard(HUD_EVENT_TYPE::raceTachoTutorialStart));
  world::Play(3);
  EXPECT_TRUE(start.Heard(HUD_EVENT_TYPE::raceTachoTutorialEnd));
  start.HoldNeedleAt(.5f);
  EXPECT_EQ(start.race->EngineState(), running);
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Tacho));
}

TEST(StandingStart, ARaceStartsWithAnEmptyOrUnknownIntro) {
  for (const char* intro : {"", "COUNTDOWN", "nobody made this one"}) {
    Reset();
    Start start;
    start.rules.introType = intro;
    start.Load();
    start.race->StartRace();
    EXPECT_TRUE(start.PlayUntil(running, 8)) << intro;
  }
}
