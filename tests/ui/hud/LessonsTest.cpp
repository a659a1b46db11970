// Lessons and hints of the race screen.
#include "engine/animation/Animator.h"
#include "engine/interface/Pointer.h"
#include "game/boot/Main.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/hud/markers/HUDFloatingInfoOpponents.h"

using namespace engine;
using namespace world;
using UI::Popups::ConversationPopup;

struct HudLessons : GameHud {
  // A touch or a key decides for which kind of player the texts are written.
  void UseTouch() { Tap({500, 300}); }
  void UseKeyboard() { PressReturn(); }
  std::string ConversationText() const {  // text of the open conversation
    const auto conversation = popups->CurrentPopup().As<ConversationPopup>();
    return conversation ? conversation->currentPanel->object->FindDescendant("Body")->Get<TextLabel>()->Text() : "";
  }
  static float BrightestInTwoSeconds(Ref<SceneObject> image) {
    float maxAlpha = 0;
    for (double time = 0; time < 2; time += frameTime) {
      if (image->IsActive()) maxAlpha = std::max(maxAlpha, image->Get<Image>()->Alpha());
      Frames();
    }
    return maxAlpha;
  }
};

// The first race of the training, at its steering lesson.
struct SteeringLessons : HudLessons {
  using Steering = UserSettingsData::Steering;

  SteeringLessons() {
    Make<Main>();  // HUDSteeringArrows runs its animation on Main
    UserSettingsData::SetSteeringIndicator(true);
  }
  void BeginLesson(Steering steering) {
    UserSettingsData::SetSteerControls(steering);
    Begin(*DTraining::Training()->races.at(0));
    SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
    SendHudEvent(HUD_EVENT_TYPE::tutorial_steer);
    Play(.5);
  }
};

TEST_F(SteeringLessons, ShowHowToDrag) {
  BeginLesson(Steering::Drag);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_Steer_Tobrel()->Body());
  EXPECT_FALSE(IsShown("TapSteeringControl"));
  EXPECT_GT(BrightestInTwoSeconds(Find("Thumbprint/ThumbImage")), .9f);
  EXPECT_GT(BrightestInTwoSeconds(Find("SteeringArrowsContainer/Left")->Children()[0].get()), .7f);
}

TEST_F(SteeringLessons, ShowWhereToTap) {
  BeginLesson(Steering::Tap);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_Steer_Tap_Tobrel()->Body());
  EXPECT_TRUE(IsShown("TapSteeringControl"));
  EXPECT_FALSE(IsShown("Thumbprint"));
  EXPECT_FALSE(IsShown("SteeringArrowsContainer"));
}

TEST_F(SteeringLessons, FollowAChangeOfTheControls) {
  BeginLesson(Steering::Tap);
  UserSettingsData::SetSteerControls(Steering::Drag);  // the player changes the controls in the pause menu
  Play(1);
  EXPECT_FALSE(IsShown("TapSteeringControl"));
  EXPECT_TRUE(IsShown("Thumbprint"));
  EXPECT_TRUE(IsShown("SteeringArrowsContainer"));
}

TEST_F(SteeringLessons, EndWithTheSteeringIndicator) {
  BeginLesson(Steering::Drag);
  EXPECT_FALSE(IsShown("SteeringIndicator"));
  popups->CurrentPopup()->ClosePopup();
  Play(1);
  EXPECT_FALSE(IsShown("Thumbprint"));
  EXPECT_FALSE(IsShown("SteeringArrowsContainer"));
  EXPECT_TRUE(IsShown("SteeringIndicator")) << "nothing replaces the thumbprint";
}

TEST_F(HudLessons, TheSteeringIndicatorIsForPlayersWhoDrag) {
  using enum UserSettingsData::Steering;
  UserSettingsData::SetSteeringIndicator(true);
  DRace race;
  Begin(race);
  for (const auto steering : {Tap, Drag}) {
    UserSettingsData::SetSteerControls(steering);
    EXPECT_EQ(IsShown("SteeringIndicator"), steering == Drag);
  }
  UserSettingsData::SetSteeringIndicator(false);
  UserSettingsData::SetSteerControls(Drag);
  EXPECT_FALSE(IsShown("SteeringIndicator")) << "it is shown although the player has switched it off";
}

TEST_F(HudLessons, TheSteeringIndicatorFollowsTheInput) {
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  UserSettingsData::SetSteeringIndicator(true);
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  ManualInput& steeringInput = *bench.player->object->Get<ManualInput>();
  const auto dial = [&] { return Find("SteeringIndicator")->FindDescendant("DialContainer")->Get<CanvasGroup>()->Alpha(); };
  const auto angle = [&] { return DeltaAngle(0, Find("AngleArrow")->Transform()->LocalEulerAngles().z); };
  const auto place = [&] {
    return RectOf(*Find("SteeringIndicator")->FindDescendant("DialContainer")->Parent()).AnchoredPosition();
  };
  const Vector2 rest = place();
  EXPECT_EQ(dial(), 0);
  for (const float direction : {-1.f, 1.f}) {
    steeringInput.Steer(direction);
    bench.Run(1);
    EXPECT_EQ(dial(), 1);
    EXPECT_GT(-direction * angle(), 20);
  }
  EXPECT_NE(place(), rest);
  steeringInput.Steer(0);
  bench.Run(1.5f);
  EXPECT_EQ(dial(), 0);
  EXPECT_EQ(place(), rest);
}

// The lesson sets the flag "boost" and plays "SwipeUp". The arrows move until the flag is cleared.
TEST_F(HudLessons, ArrowsShowTheSwipeUntilThePlayerDoesIt) {
  const Ref<SceneObject> swipes = Find("TutorialAnimator"), up = swipes->Child("Up/Arrows"), down = swipes->Child("Down/Arrows");
  const Ref<Animator> animator = swipes->Get<Animator>();
  swipes->SetActive(true);
  animator->SetBool("boost", true);
  animator->Play("SwipeUp");
  Frames(3);
  EXPECT_TRUE(up->IsActive());
  EXPECT_FALSE(down->IsActive());

  swipes->SetActive(false);  // as when the HUD is hidden during a pause
  swipes->SetActive(true);
  EXPECT_TRUE(up->IsActive()) << "the arrows are missing after a pause";
  EXPECT_TRUE(animator->GetBool("boost"));

  animator->Play("SwipeUp");
  animator->SetBool("boost", false);  // the player has boosted
  Frames(60);
  EXPECT_FALSE(up->IsActive());

  animator->SetBool("boost", true);  // the next race teaches it again
  animator->Play("SwipeUp");
  Frames(3);
  EXPECT_TRUE(up->IsActive());
  EXPECT_EQ(up->Get<CanvasGroup>()->Alpha(), 1);
}

// The race waits until the player boosts, so the lesson has to name a control that works.
TEST_F(HudLessons, TheBoostLessonShowsTheKeyToKeyboardPlayers) {
  for (const bool hasKeys : {false, true}) {
    if (hasKeys) UseKeyboard();
    else UseTouch();
    AnnounceRestart();
    Begin(*DTraining::Training()->races.at(0));
    SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
    UserSettingsData::SetBoostControls(UserSettingsData::Boost::DoubleTap);
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = "prompt"});
    Play(1);
    EXPECT_EQ(UserSettingsData::BoostControls(), UserSettingsData::Boost::SwipeUp)
        << "the player can't do what the lesson waits for";
    EXPECT_EQ(Find("Thumbprint/ThumbImage")->Get<Image>()->Sprite(), hasKeys ? "key/up" : "control/thumb");
    EXPECT_TRUE(IsShown("TutorialAnimator/Up/Arrows"));
    EXPECT_EQ(ConversationText(), hasKeys ? "<sprite name=Key_Up> TO BOOST" : "<color=#FBD900>SWIPE UP</color> TO BOOST");
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = "complete"});
    Play(1);
    EXPECT_FALSE(IsShown("Thumbprint"));
    EXPECT_FALSE(IsShown("TutorialAnimator/Up/Arrows"));
  }
}

// Training races have no loading screen to read, so a character announces the objective at the start.
TEST_F(HudLessons, InTheTrainingACharacterAnnouncesTheObjective) {
  const struct {
    size_t race;  // index in the training
    const char* text;
    const char* character;
  } cases[] = {
      {.race = 1, .text = "SURVIVE TO THE END", .character = "person/Wrenna"},
      {.race = 2, .text = "<color=#FBD900>SMASH</color> INTO THE TANKER FOR A TAKEDOWN", .character = "person/Vorlan"},
  };
  const Ref<CanvasGroup> pauseButton = Find("LeftGroup")->Get<CanvasGroup>();
  for (const auto& [race, text, character] : cases) {
    Begin(*DTraining::Training()->races.at(race));
    SendHudEvent(HUD_EVENT_TYPE::showMissionBrief, 1);
    Play(3.8);  // the text is still there
    EXPECT_EQ(ConversationText(), text);
    EXPECT_THAT(Shown(popups->CurrentPopup()->object), testing::HasSubstr(character));
    EXPECT_EQ(pauseButton->Alpha(), 0);
    Play(1);  // the text has disappeared
    EXPECT_EQ(ConversationText(), "");
    EXPECT_EQ(pauseButton->Alpha(), 1);
  }
}

TEST_F(HudLessons, ShowWhereToTouchForJumpsAndBraking) {
  auto& lines = Data_UI::TutorialPopup();
  Begin(*DTraining::Training()->races.at(0));
  SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
  UseTouch();
  for (const auto& [lesson, line] : {std::pair(HUD_EVENT_TYPE::tutorial_jump, lines.Tutorial_Jump_Tobrel()),
           {HUD_EVENT_TYPE::tutorial_brake, lines.Tutorial_Brake_Wrenna()}}) {
    const bool isJump = lesson == HUD_EVENT_TYPE::tutorial_jump;
    SendHudEvent(lesson);
    Play(1);
    EXPECT_EQ(ConversationText(), line->Body());
    EXPECT_TRUE(IsShown("Thumbprint"));
    EXPECT_EQ(IsShown("TutorialAnimator/Down/Arrows"), !isJump);
    EXPECT_EQ(BrightestInTwoSeconds(Find("hintBoostBarHighlight")) > .8f, isJump);
    popups->CurrentPopup()->ClosePopup();
    Play(1);
    EXPECT_FALSE(IsShown("Thumbprint"));
    EXPECT_FALSE(IsShown("TutorialAnimator/Down/Arrows"));
    EXPECT_EQ(BrightestInTwoSeconds(Find("hintBoostBarHighlight")), 0);
  }
  UseKeyboard();
  SendHudEvent(HUD_EVENT_TYPE::tutorial_jump);
  Play(1);
  EXPECT_FALSE(IsShown("Thumbprint")) << "a keyboard player sees a thumb";
}

// Lessons that slow the race down: about the first hit, and about rampages.
struct TakedownLessons : HudLessons {
  RaceBench bench;
  Ref<KovraEngine::DriftCar> target;
  UserTutorialData& tutorials = Storage::User().TutorialData();

  TakedownLessons() {
    bench.AddRoad(1500);
    bench.AddPlayer("gtx");
    target = bench.AddRival("skylineR34", {0, 0, 60});
  }
  void HitTarget() { SendHudEvent(HUD_EVENT_TYPE::playerInflictedDamage, 0, DamageInflictedEvent{10, target}); }
  void ExpectLesson(Row<DConvoData> line) {
    bench.Run(1.5f);
    EXPECT_EQ(ConversationText(), line->Body());
    EXPECT_LT(Clock::scale, .5f);
    popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<Button>()->onClick();
    bench.Run(1);
    EXPECT_EQ(ConversationText(), "");
    EXPECT_EQ(Clock::scale, 1);
  }
};

TEST_F(TakedownLessons, TheFirstHitIsExplained) {
  Make<KovraEngine::Tutorials::TutorialTankerTakedown>();
  Begin(*DTraining::Training()->races.at(2));
  AnnounceStart();
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
  const Ref<SceneObject> targetMarker = hud->object->Get<UI::HUDFloatingInfoTakedownOpponentTutorial>(Scope::Descendants)
                                            ->object->FindDescendant("tutorialTargetImage");
  EXPECT_TRUE(targetMarker->IsActive());
  constexpr int racesWon = 2;
  tutorials.SetTutorialProgress(Tutorial::Training, racesWon, {.forceIfLess = true});
  HitTarget();
  EXPECT_FALSE(targetMarker->IsActive());
  EXPECT_FALSE(bench.race->togglePause()) << "the race pauses while a lesson is about to open";
  ExpectLesson(Data_UI::TutorialPopup().Tutorial_Takedown_Takner2());
  EXPECT_TRUE(bench.race->togglePause());
}

TEST_F(TakedownLessons, RampagesAreExplainedOnce) {
  tutorials.SetTutorialComplete(Tutorial::Training);
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::ReturnToEvents, {.forceIfLess = true});
  DRace hunt;
  hunt.timeLimit = 60;
  hunt.isEndless = true;
  hunt.raceMode = DRace::eRaceMode::Takedown;
  Begin(hunt);
  AnnounceStart();
  HitTarget();
  EXPECT_TRUE(Find("FuryMode")->Get<Canvas>()) << "the dark background covers the fury meter";
  ExpectLesson(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage1());
  EXPECT_FALSE(Find("FuryMode")->Get<Canvas>());
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  ExpectLesson(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage2());

  HitTarget();
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  bench.Run(1);
  EXPECT_EQ(ConversationText(), "") << "the lesson is repeated";
}

// Players who keep crashing may prefer other controls, which the pause menu offers.
TEST_F(HudLessons, TroubleDrivingBringsAHintAtThePauseButton) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  hud->CanvasGroup()->SetAlpha(1);
  const Ref<SceneObject> button = Find("PauseButton");
  const Ref<SceneObject> arrow = Find("hintPauseButtonArrow");
  const Ref<SceneObject> pauseHighlight = Find("hintPauseHighlight");
  const Ref<SceneObject> usualParent = button->Parent();
  const bool isHintShown = EngineHintManager::Instance()->HintConditionMet(ENGINE_HINT_TYPE::badDriverHint);  // shows the hint
  ASSERT_TRUE(isHintShown);
  bench.Run(1);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Hint_trouble()->Body());
  EXPECT_LT(Clock::scale, .1f);
  EXPECT_TRUE(PointerDispatcher::CanTouch(*button)) << "the popup covers the pause button";
  EXPECT_EQ(arrow->Get<CanvasGroup>()->Alpha(), 1);
  EXPECT_GT(BrightestInTwoSeconds(pauseHighlight), .9f);
  const float x = arrow->Transform()->Position().x;
  bench.Run(.3f);
  EXPECT_GT(std::abs(arrow->Transform()->Position().x - x), 3) << "the arrow stands still";

  button->Get<KovraButton>()->onClick();
  bench.Run(.5f);
  EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::paused);
  screen->HidePauseMenu();
  bench.Run(1);
  EXPECT_EQ(ConversationText(), "");
  EXPECT_EQ(button->Parent(), usualParent);
  EXPECT_EQ(arrow->Get<CanvasGroup>()->Alpha(), 0);
  EXPECT_EQ(BrightestInTwoSeconds(pauseHighlight), 0);
  EXPECT_EQ(Clock::scale, 1);
}

TEST_F(HudLessons, TheBoostHintMatchesTheChosenControls) {
  using enum UserSettingsData::Boost;
  auto& lines = Data_UI::TutorialPopup();
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  for (const auto& [controls, line] : {std::pair(SwipeUp, lines.Hint_boost_swipe_up()), {DoubleTap, lines.Hint_boost_double_tap()},
           {MultiTouchTap, lines.Hint_boost_multi_touch()}}) {
    UserSettingsData::SetBoostControls(controls);
    AnnounceRestart();  // hints appear once in a race
    SendHudEvent(HUD_EVENT_TYPE::tutorial_boostReminder);
    bench.Run(1);
    EXPECT_EQ(ConversationText(), line->Body());
    EXPECT_GT(BrightestInTwoSeconds(Find("hintBoostBarHighlight")), .8f) << "the boost bar isn't highlighted";
    popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<Button>()->onClick();
    bench.Run(1);
    EXPECT_EQ(ConversationText(), "");
    EXPECT_EQ(BrightestInTwoSeconds(Find("hintBoostBarHighlight")), 0);
  }
  UseKeyboard();
  AnnounceRestart();
  SendHudEvent(HUD_EVENT_TYPE::tutorial_boostReminder);
  bench.Run(1);
  EXPECT_EQ(ConversationText(), "Your boost bar is full. Press <sprite name=Key_Up> to boost.");
}

TEST_F(HudLessons, HintsDoNotCoverGauges) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  bench.race->SetEnabled(false);  // otherwise the race would end at once, since it has no time left
  DRace race;
  race.isEndless = true;
  race.raceMode = DRace::eRaceMode::Takedown;
  for (const bool isUpright : {true, false}) {
    SetPortrait(isUpright);
    Frames(3);
    AnnounceRestart();
    Begin(race);
    SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
    Play(1);
    const Ref<RectTransform> panel = popups->CurrentPopup()->object->FindDescendant("Panel")->Get<RectTransform>();
    for (const char* name : {"TimerMajor", "TakedownScore", "FuryMode"}) {
      const Ref<RectTransform> gauge = Find(name)->Get<RectTransform>();
      for (const Vector2& edge : {Vector2(.5f, 0), {.5f, 1}, {0, .5f}, {1, .5f}})
        EXPECT_FALSE(panel->Covers(gauge->ToScreen()(gauge->Rect().At(edge)))) << name << ", upright: " << isUpright;
    }
  }
}
