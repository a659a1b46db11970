// Pausing, restarting and leaving a race.
#include "core/UnbiasedTime.h"
#include "engine/animation/Animator.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/PauseScreenMenus.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/gauges/HUDBoostBar.h"

using namespace engine;
using namespace world;
using namespace UI;
using UI::Popups::MessagePopup;

struct PauseMenus : GameHud {
  Ref<PauseScreenModule> PauseMenu() { return screen->object->Get<PauseScreenModule>(Scope::Descendants, Inactive::Include); }
  Ref<PauseScreenModule> OpenPauseMenu() {
    PauseMenu()->SetVisible(true, Transition::Instant);
    Frames(2);
    return PauseMenu();
  }
};

TEST_F(PauseMenus, KeysDriveUnlessAQuestionOrThePauseMenuIsOpen) {
  EXPECT_TRUE(screen->TakesKeys());
  const Ref<GameEngine> race = CreateRace();
  UI::Popups::ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  EXPECT_FALSE(screen->TakesKeys());
  race->SetEngineState(ENGINESTATE::running);
  EXPECT_TRUE(screen->TakesKeys()) << "a hint doesn't take the keys";
  UIPopupManager::CloseAllActivePopups();
  race->SetEngineState(ENGINESTATE::paused);
  EXPECT_FALSE(screen->TakesKeys());
}

TEST_F(PauseMenus, AlwaysBeginWithTheirMainPage) {
  DRace race;
  Storage::User().ProgressData().currentRace = Row<DRace>(&race);
  const Ref<PauseScreenModule> pause = OpenPauseMenu();
  EXPECT_TRUE(IsShown("MainMenu"));
  EXPECT_FALSE(IsShown("ControlsMenu"));
  EXPECT_FALSE(IsShown("SoundMenu"));
  pause->OpenMenu(Find("ControlsMenu")->Get<PauseScreenMenu>());
  Frames();
  EXPECT_FALSE(IsShown("MainMenu"));
  EXPECT_TRUE(IsShown("ControlsMenu"));
  pause->SetVisible(false, Transition::Instant);
  pause->SetVisible(true, Transition::Instant);
  Frames();
  EXPECT_TRUE(IsShown("MainMenu"));
  EXPECT_FALSE(IsShown("ControlsMenu"));
  EXPECT_FALSE(pause->GoBack());
  pause->OpenMenu(Find("SoundMenu")->Get<PauseScreenMenu>());
  Frames();
  EXPECT_EQ(screen->ActivePart(), "SoundMenu") << "the open page isn't named";
  EXPECT_TRUE(pause->GoBack()) << "the back key doesn't return to the main page";
  EXPECT_TRUE(IsShown("MainMenu"));
  EXPECT_EQ(screen->ActivePart(), "");
}

TEST_F(PauseMenus, OfferToQuitOrRestartWhereThatIsPossible) {
  DRace race;
  Storage::User().ProgressData().currentRace = Row<DRace>(&race);
  OpenPauseMenu();
  EXPECT_FALSE(IsShown("QuitButton")) << "the training can be left";
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  for (const eGameMode mode : {eGameMode::Mission, eGameMode::Versus}) {
    Storage::User().ProgressData().eGameMode = mode;
    PauseMenu()->SetVisible(false, Transition::Instant);
    OpenPauseMenu();
    EXPECT_TRUE(IsShown("QuitButton"));
    EXPECT_EQ(IsShown("RestartButton"), mode == eGameMode::Mission) << "only versus races can't be restarted";
  }
}

TEST_F(PauseMenus, ControlsThatAreNotTaughtYetCannotBeChanged) {
  RaceBench bench;
  for (const bool isLessonRunning : {true, false}) {  // a level with a TutorialSystem has lessons
    if (isLessonRunning) bench.level->object->Add<TutorialSystem>();
    else bench.level->object->Get<TutorialSystem>()->Destroy();
    Begin(*DTraining::Training()->races.at(0));
    const Ref<PauseScreenModule> pause = OpenPauseMenu();
    pause->OpenMenu(Find("ControlsMenu")->Get<PauseScreenMenu>());
    Frames(2);
    for (const char* group : {"SteerControlGroup", "BoostControlGroup"}) {
      EXPECT_EQ(Find(group)->Get<CanvasGroup>()->IsInteractable(), !isLessonRunning) << group;
      EXPECT_EQ(Find(group)->Get<CanvasGroup>()->Alpha() < 1, isLessonRunning) << group;
    }
    pause->SetVisible(false, Transition::Instant);
  }
}

TEST_F(PauseMenus, TheBackKeyThatSkipsAFilmDoesNotPauseTheRaceBehindIt) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = CreateRace();
  controller->SetEngineState(ENGINESTATE::rollingStart);
  controller->SetEngineState(ENGINESTATE::running);  // the press has ended the film
  screen->HandleBackButton();
  EXPECT_EQ(controller->EngineState(), ENGINESTATE::running);
  ++Clock::frame;  // a later press; Frames() would need a road
  screen->HandleBackButton();
  EXPECT_EQ(controller->EngineState(), ENGINESTATE::paused);
}

TEST_F(PauseMenus, PressingResumeTwiceDoesNotPauseAgain) {
  KovraAudio::AudioManager::Initialize();
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = CreateRace();
  controller->SetEngineState(ENGINESTATE::running);
  const auto mix = KovraAudio::AudioManager::currentSnapshot();
  controller->SetEngineState(ENGINESTATE::paused);
  EXPECT_NE(KovraAudio::AudioManager::currentSnapshot(), mix) << "the race isn't muted during the pause";
  EXPECT_TRUE(PauseMenu()->IsVisible());
  EXPECT_TRUE(Data_Audio::sounds().UIGamePause()->IsPlaying());
  for (int press = 0; press < 2; ++press) {
    screen->HidePauseMenu();
    EXPECT_EQ(controller->EngineState(), ENGINESTATE::running);
    EXPECT_TRUE(Data_Audio::sounds().UIGameUnpause()->IsPlaying());
    EXPECT_EQ(KovraAudio::AudioManager::currentSnapshot(), mix);
  }
}

// The pause menu covers the popups of the race. Only the question whether to quit is above it.
TEST_F(PauseMenus, QuittingARaceNeedsAConfirmation) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = CreateRace();
  controller->SetEngineState(ENGINESTATE::running);
  Popups::ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  controller->SetEngineState(ENGINESTATE::paused);
  const auto isBehindThePause = [&] { return popups->PopupContainer()->object->SiblingIndex() < screen->object->SiblingIndex(); };
  EXPECT_TRUE(isBehindThePause()) << "the hint covers the pause menu";
  for (const bool isSure : {false, true}) {
    screen->HandleBackButton();  // on the main page, the key asks whether to quit
    EXPECT_FALSE(isBehindThePause());
    Play(1);
    const auto question = popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
    ASSERT_TRUE(question);
    if (isSure) question->OnConfirmPressed();
    else question->OnCancelPressed();
    Play(1);
    EXPECT_EQ(controller->EngineState(), isSure ? ENGINESTATE::lostLevel : ENGINESTATE::paused);
    EXPECT_EQ(isBehindThePause(), !isSure);
  }
}

TEST_F(PauseMenus, ARaceCannotBeRestartedAfterItsRoundHasEnded) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = CreateRace();
  controller->SetEngineState(ENGINESTATE::running);
  controller->SetEngineState(ENGINESTATE::paused);
  // A chain event whose round has just ended
  Storage::User().ProgressData().currentGameMode = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().currentRoundGracePeriodEnds = UnbiasedTime::Now() - 1;
  screen->RestartRace();
  Play(1);
  const auto message = popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
  ASSERT_TRUE(message);
  EXPECT_THAT(Texts(message->object), testing::Contains("Round ended"));
  message->OnConfirmPressed();
  Play(1);
  EXPECT_EQ(controller->EngineState(), ENGINESTATE::lostLevel);
}

TEST_F(PauseMenus, TheMapChangesSidesOnceThePauseIsOver) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  const float before = Find("TrackMap")->Transform()->Position().x;
  bench.race->SetEngineState(ENGINESTATE::paused);
  UserSettingsData::SetMinimapPositionInverted(true);
  screen->HidePauseMenu();
  constexpr float acrossTheScreen = 300;  // pixels at least
  EXPECT_GT(Find("TrackMap")->Transform()->Position().x, before + acrossTheScreen);
}

TEST_F(PauseMenus, ThePauseEndsTheEffectsOfTheBoostBar) {
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  const Ref<HUDBoostBar> bar = hud->BoostBar();
  bench.Handling().RefillBoost(1);
  bench.Handling().TriggerBoost();
  bench.Run(.1f);
  ASSERT_EQ(bar->State(), HUDBoostBar::BarState::Burndown);
  bench.race->SetEngineState(ENGINESTATE::paused);
  Play(.5);
  EXPECT_NE(bar->State(), HUDBoostBar::BarState::Burndown);
  screen->HidePauseMenu();
  bench.Run(.1f);
  EXPECT_EQ(bar->State(), HUDBoostBar::BarState::Burndown) << "they return with the race";
}
