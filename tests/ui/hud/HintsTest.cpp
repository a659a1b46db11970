// The hints for players who have trouble: what they show, and when they close.
#include "engine/interface/Pointer.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/LessonHud.h"
#include "tests/ui/hud/MaxAlpha.h"
#include "tests/ui/hud/TakedownHud.h"

using namespace engine;
using namespace world;

// ---- the hint to brake, for players who have overtaken their target

struct BrakeHints : TakedownHud {
  Ref<UIPopupBase> hint;

  void SetUp() override {
    SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
    bench.Run(1);
    hint = popups->CurrentPopup();
    ASSERT_TRUE(hint);
  }
};

TEST_F(BrakeHints, CloseWithTheirButton) {
  const Ref<Button> button = hint->object->FindDescendant("NextButton")->Get<Button>();
  ASSERT_TRUE(button->IsInteractable());
  button->onClick();
  bench.Run(1);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(BrakeHints, CloseByThemselvesAfterAWhile) {
  bench.Run(2);
  EXPECT_TRUE(popups->CurrentPopup());
  bench.Run(2);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(BrakeHints, CloseWithATakedown) {
  SendHudEvent(HUD_EVENT_TYPE::takedownEvent, TakedownEvent{});
  bench.Run(1);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(BrakeHints, AreReplacedByMoreUrgentHints) {
  SendHudEvent(HUD_EVENT_TYPE::tutorial_drivingTrouble);
  bench.Run(.1f);
  EXPECT_TRUE(!hint || hint->IsClosing());
  EXPECT_TRUE(popups->CurrentPopup());
  EXPECT_NE(popups->CurrentPopup(), hint);
}

TEST_F(BrakeHints, AppearAgainInARestartedRace) {
  AnnounceRestart();
  bench.Run(1);
  EXPECT_FALSE(popups->CurrentPopup());
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  EXPECT_TRUE(popups->CurrentPopup());
}

// Popups usually play their sound when they are created. Hints are created before the race, so that they can appear at once.
TEST_F(GameHud, HintsPlayTheirSoundWhenTheyAppear) {
  KovraAudio::AudioManager::Initialize();
  DRace rules;
  rules.requiredTakedowns = 1;  // only takedown races have a hint about the brake
  Begin(rules);
  EXPECT_FALSE(Data_Audio::sounds().UIPopupOpen()->IsPlaying());
  EXPECT_FALSE(Data_Audio::sounds().UIGameSmallDialogueOpen()->IsPlaying());
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Frames(2);
  EXPECT_TRUE(Data_Audio::sounds().UIGameSmallDialogueOpen()->IsPlaying());
}

// ---- hints and other parts of the HUD

TEST_F(LessonHud, ALessonReplacesAHint) {
  DRace rules;
  SetEndlessTakedown(rules);
  Begin(rules);
  CreateRace();  // lessons only appear while there is a race
  // Step of the tutorial: the player knows how to fill the fury meter, but has had no rampage yet.
  constexpr int meterExplained = 1;
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Rampage, meterExplained, {.forceIfLess = true});
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Play(1);
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  Play(1);
  EXPECT_EQ(popups->ActivePopups().size(), 1);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage2()->Body());
}

TEST_F(GameHud, HintsDoNotCoverGauges) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  bench.race->SetEnabled(false);  // otherwise the race would end at once, since it has no time left
  DRace rules;
  SetEndlessTakedown(rules);
  for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
    ResizeScreen(screenSize);
    Frames(3);
    AnnounceRestart();
    Begin(rules);
    SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
    Play(1);
    const RectTransform& panel = RectOf(*popups->CurrentPopup()->object->FindDescendant("Panel"));
    for (const char* name : {"TimerMajor", "TakedownScore", "FuryMode"}) {
      const RectTransform& gauge = RectOf(*Find(name));
      for (const Vector2& edge : {Vector2(.5f, 0), {.5f, 1}, {0, .5f}, {1, .5f}})  // middles of the edges
        EXPECT_FALSE(panel.Covers(gauge.ToScreen()(gauge.Rect().At(edge))))
            << name << " on a screen of " << screenSize.x << " pixels";
    }
  }
}

// ---- the hint to boost

struct BoostHints : LessonHud {
  RaceBench bench;

  BoostHints() {
    bench.AddPlayer("gtx");
    Begin(bench.rules);
  }
  void ShowHint() {
    SendHudEvent(HUD_EVENT_TYPE::tutorial_boostReminder);
    bench.Run(1);
  }
  float BoostBarHighlight() { return MaxAlphaWithin(2, Find("hintBoostBarHighlight")); }
};

TEST_F(BoostHints, MatchTheChosenControls) {
  using enum UserSettingsData::Boost;
  auto& hints = Data_UI::TutorialPopup();
  const struct {
    UserSettingsData::Boost controls;
    Row<DConvoData> hint;
  } cases[] = {
      {SwipeUp, hints.Hint_boost_swipe_up()},
      {DoubleTap, hints.Hint_boost_double_tap()},
      {MultiTouchTap, hints.Hint_boost_multi_touch()},
  };
  for (const auto& [controls, hint] : cases) {
    UserSettingsData::SetBoostControls(controls);
    AnnounceRestart();  // each hint appears only once in a race
    ShowHint();
    EXPECT_EQ(ConversationText(), hint->Body());
    PressNextButton();
    bench.Run(1);
  }
}

TEST_F(BoostHints, NameTheKeyToKeyboardPlayers) {
  UseKeyboard();
  ShowHint();
  EXPECT_EQ(ConversationText(), "Your boost bar is full. Press <sprite name=Key_Up> to boost.");
}

TEST_F(BoostHints, HighlightTheBoostBarUntilTheyAreClosed) {
  ShowHint();
  EXPECT_GT(BoostBarHighlight(), .8f);
  PressNextButton();
  bench.Run(1);
  EXPECT_EQ(ConversationText(), "");
  EXPECT_EQ(BoostBarHighlight(), 0);
}

// ---- the hint for players who keep crashing: the pause menu offers other controls

struct DrivingTroubleHints : LessonHud {
  RaceBench bench;
  // The test finds these parts before the hint opens, since the hint moves them from the screen to a place above the popup.
  const Ref<SceneObject> pauseButton = Find("PauseButton");
  const Ref<SceneObject> usualParent = pauseButton->Parent();
  const Ref<SceneObject> arrow = Find("hintPauseButtonArrow");
  const Ref<SceneObject> highlight = Find("hintPauseHighlight");

  DrivingTroubleHints() {
    bench.AddPlayer("gtx");
    Begin(bench.rules);
    hud->CanvasGroup()->SetAlpha(1);  // as after the intro
    const bool isHintShown = EngineHintManager::Instance()->HintConditionMet(ENGINE_HINT_TYPE::badDriverHint);  // shows the hint
    EXPECT_TRUE(isHintShown);
    bench.Run(1);
  }
  float ArrowAlpha() const { return arrow->Get<CanvasGroup>()->Alpha(); }
};

TEST_F(DrivingTroubleHints, AppearInSlowMotion) {
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Hint_trouble()->Body());
  EXPECT_LT(Clock::scale, .1f);
}

TEST_F(DrivingTroubleHints, PointAtThePauseButton) {
  EXPECT_TRUE(PointerDispatcher::CanTouch(*pauseButton)) << "the popup covers the pause button";
  EXPECT_GT(MaxAlphaWithin(2, highlight), .9f);
  EXPECT_EQ(ArrowAlpha(), 1);
  const float oldX = arrow->Transform()->Position().x;
  bench.Run(.3f);
  EXPECT_GT(std::abs(arrow->Transform()->Position().x - oldX), 3) << "the arrow stands still";
}

TEST_F(DrivingTroubleHints, EndWithThePause) {
  pauseButton->Get<KovraButton>()->onClick();
  bench.Run(.5f);
  EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::paused);
  screen->HidePauseMenu();
  bench.Run(1);
  EXPECT_EQ(ConversationText(), "");
  EXPECT_EQ(Clock::scale, 1);
  EXPECT_EQ(pauseButton->Parent(), usualParent);
  EXPECT_EQ(ArrowAlpha(), 0);
  EXPECT_EQ(MaxAlphaWithin(2, highlight), 0);
}
