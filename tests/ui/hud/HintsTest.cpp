// Hints for players who have trouble, and when they close.
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "tests/ui/hud/TakedownHud.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;
using namespace world;
using namespace UI;

TEST_F(TakedownHud, AHintClosesWithItsButton) {
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  ASSERT_TRUE(popups->CurrentPopup());
  const Ref<Button> button = popups->CurrentPopup()->object->FindDescendant("NextButton")->Get<Button>();
  ASSERT_TRUE(button->IsInteractable());
  button->onClick();
  bench.Run(1);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(TakedownHud, AMoreUrgentHintReplacesTheBrakeHint) {
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  const Ref<UIPopupBase> brakeHint = popups->CurrentPopup();
  ASSERT_TRUE(brakeHint);
  SendHudEvent(HUD_EVENT_TYPE::tutorial_drivingTrouble);
  bench.Run(.1f);
  EXPECT_TRUE(!brakeHint || brakeHint->IsClosing());
  EXPECT_TRUE(popups->CurrentPopup());
  EXPECT_NE(popups->CurrentPopup(), brakeHint);
}

TEST_F(GameHud, HintsPlayTheirSoundWhenShownNotWhenCreated) {
  KovraAudio::AudioManager::Initialize();
  DRace race;
  race.requiredTakedowns = 1;  // only takedown races have a hint about the brake
  Begin(race);
  // The sound of popups that open as soon as they are created, and that of hints
  EXPECT_FALSE(Data_Audio::sounds().UIPopupOpen()->IsPlaying());
  EXPECT_FALSE(Data_Audio::sounds().UIGameSmallDialogueOpen()->IsPlaying());
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Frames(2);
  EXPECT_TRUE(Data_Audio::sounds().UIGameSmallDialogueOpen()->IsPlaying());
}

TEST_F(TakedownHud, TheBrakeHintClosesByItselfAfterAWhile) {
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(3);
  EXPECT_TRUE(popups->CurrentPopup());
  bench.Run(2);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(TakedownHud, ATakedownClosesTheBrakeHint) {
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  ASSERT_TRUE(popups->CurrentPopup());
  SendHudEvent(HUD_EVENT_TYPE::takedownEvent, 0, TakedownEvent{});
  bench.Run(1);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(TakedownHud, ARestartedRaceShowsItsHintsAgain) {
  for (int attempt = 0; attempt < 2; ++attempt) {
    SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
    bench.Run(1);
    EXPECT_TRUE(popups->CurrentPopup());
    AnnounceRestart();
    bench.Run(1);
    EXPECT_FALSE(popups->CurrentPopup());
  }
}

TEST_F(GameHud, ALessonReplacesAHint) {
  DRace race;  // an endless takedown race, the only kind with rampages
  race.isEndless = true;
  race.raceMode = DRace::eRaceMode::Takedown;
  Begin(race);
  CreateRace();
  constexpr int rampageAnnounced = 1;  // step of the tutorial: the player knows how to fill the meter, but has had no rampage yet
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Rampage, rampageAnnounced, {.forceIfLess = true});
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Play(1);
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  Play(1);
  const auto lesson = popups->CurrentPopup().As<Popups::ConversationPopup>();
  ASSERT_TRUE(lesson);
  ASSERT_EQ(popups->ActivePopups().size(), 1);
  EXPECT_EQ(lesson->ConvoData(), Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage2());
}
