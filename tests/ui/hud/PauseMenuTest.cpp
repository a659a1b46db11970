// Pausing, restarting and leaving a race.
#include "core/UnbiasedTime.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/GameHud.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/PauseScreenMenus.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/gauges/HUDBoostBar.h"

using namespace engine;
using namespace world;
using namespace UI;
using UI::Popups::ConversationPopup, UI::Popups::MessagePopup;

// ---- the pages of the menu

struct PauseMenus : GameHud {
  DRace rules;
  // The search includes inactive objects, because the menu is found before a test has shown it.
  const Ref<PauseScreenModule> menu = screen->object->Get<PauseScreenModule>(Scope::Descendants, Inactive::Include);

  // The profile is given the address of the rules, which are a member so that they last as long as
  // the test.
  PauseMenus() { Storage::User().ProgressData().currentRace = Row<DRace>(&rules); }
  // Shows the menu without a transition. The two frames let the pages settle before a test asks
  // what is shown.
  void ShowMenu() const {
    menu->SetVisible(true, Transition::Instant);
    Frames(2);
  }
  void HideMenu() const { menu->SetVisible(false, Transition::Instant); }
  // Opens a page by the name of its object, which must carry a PauseScreenMenu. The menu should be
  // visible already, as IsShown is asked about its pages afterwards.
  void OpenPage(const char* name) {
    menu->OpenMenu(Find(name)->Get<PauseScreenMenu>());
    Frames(2);
  }
};

TEST_F(PauseMenus, ShowOnePageAtATime) {
  ShowMenu();
  EXPECT_TRUE(IsShown("MainMenu"));
  EXPECT_FALSE(IsShown("ControlsMenu"));
  EXPECT_FALSE(IsShown("SoundMenu"));
  OpenPage("ControlsMenu");
  EXPECT_FALSE(IsShown("MainMenu"));
  EXPECT_TRUE(IsShown("ControlsMenu"));
  // The third page is checked as well, since opening one page must not reveal the others.
  EXPECT_FALSE(IsShown("SoundMenu"));
}

TEST_F(PauseMenus, AlwaysBeginWithTheirMainPage) {
  ShowMenu();
  OpenPage("ControlsMenu");
  // The menu is hidden while a subpage is open. If it kept that page, the next ShowMenu would
  // bring it back.
  HideMenu();
  ShowMenu();
  EXPECT_TRUE(IsShown("MainMenu"));
  EXPECT_FALSE(IsShown("ControlsMenu"));
}

TEST_F(PauseMenus, ReturnFromAPageToTheMainPage) {
  ShowMenu();
  EXPECT_FALSE(menu->GoBack()) << "the main page is open already";
  OpenPage("SoundMenu");
  // The screen reports the open subpage by its name, and an empty name stands for the main page.
  EXPECT_EQ(screen->ActivePart(), "SoundMenu");
  EXPECT_TRUE(menu->GoBack());
  EXPECT_TRUE(IsShown("MainMenu"));
  EXPECT_EQ(screen->ActivePart(), "");
}

TEST_F(PauseMenus, CannotEndTheTraining) {
  ShowMenu();
  // The fixture completes no tutorials, so the player still counts as being in training.
  EXPECT_FALSE(IsShown("QuitButton"));
}

TEST_F(PauseMenus, OfferARestartExceptInVersusRaces) {
  // Without this the quit button would stay hidden, as in the test above.
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Storage::User().ProgressData().eGameMode = eGameMode::Mission;
  ShowMenu();
  EXPECT_TRUE(IsShown("QuitButton"));
  EXPECT_TRUE(IsShown("RestartButton"));
  HideMenu();
  // The mode changes while the menu is hidden, so the next showing has to choose its buttons anew.
  Storage::User().ProgressData().eGameMode = eGameMode::Versus;
  ShowMenu();
  EXPECT_TRUE(IsShown("QuitButton"));
  EXPECT_FALSE(IsShown("RestartButton"));
}

TEST_F(PauseMenus, ControlsCannotBeChangedBeforeTheyAreTaught) {
  RaceBench bench;
  bench.level->object->Add<TutorialSystem>();  // gives the lessons of the first race
  // Begins the first training race in place of the fixture's own rules, so that the lessons apply
  // to it.
  Begin(*DTraining::Training()->races.at(0));
  ShowMenu();
  OpenPage("ControlsMenu");
  for (const char* group : {"SteerControlGroup", "BoostControlGroup"}) {
    EXPECT_FALSE(Find(group)->Get<CanvasGroup>()->IsInteractable()) << group;
    // Locked groups are also faded, so that the player can see that they don't react.
    EXPECT_LT(Find(group)->Get<CanvasGroup>()->Alpha(), 1) << group;
  }
}

TEST_F(PauseMenus, ControlsCanBeChangedInOtherRaces) {
  ShowMenu();
  OpenPage("ControlsMenu");
  for (const char* group : {"SteerControlGroup", "BoostControlGroup"}) {
    // The counterpart of the test above: without the tutorial system, the same groups are usable
    // and fully opaque.
    EXPECT_TRUE(Find(group)->Get<CanvasGroup>()->IsInteractable()) << group;
    EXPECT_EQ(Find(group)->Get<CanvasGroup>()->Alpha(), 1) << group;
  }
}

// ---- a running race that is paused

struct RacePauses : PauseMenus {
  Ref<GameEngine> race;

  // The audio manager comes first, because the tests compare its snapshots before, during and
  // after a pause. The race is left running, which is the state that a pause interrupts and
  // returns to.
  RacePauses() {
    KovraAudio::AudioManager::Initialize();
    Begin(rules);
    race = CreateRace();
    race->SetEngineState(ENGINESTATE::running);
  }
  // Presses the back key, which asks on the main page of the menu whether to quit.
  Ref<MessagePopup> AskToQuit() const {
    // Only the main page leads to the question. On a subpage there is still a page to return to.
    screen->HandleBackButton();
    Play(1);
    // Looks for the popup by its type rather than taking the current one, so a hint that is open
    // too isn't mistaken for the question. The result is empty if no question was asked.
    return popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
  }
};

TEST_F(RacePauses, MuteTheRaceUntilTheyEnd) {
  const auto raceMix = KovraAudio::AudioManager::currentSnapshot();
  // The engine state alone opens the menu and changes the mix; the test doesn't call the menu
  // itself.
  race->SetEngineState(ENGINESTATE::paused);
  EXPECT_TRUE(menu->IsVisible());
  EXPECT_TRUE(Data_Audio::sounds().UIGamePause()->IsPlaying());
  EXPECT_NE(KovraAudio::AudioManager::currentSnapshot(), raceMix);
  screen->HidePauseMenu();
  EXPECT_TRUE(Data_Audio::sounds().UIGameUnpause()->IsPlaying());
  EXPECT_EQ(KovraAudio::AudioManager::currentSnapshot(), raceMix);
}

TEST_F(RacePauses, DoNotBeginAgainIfResumeIsPressedTwice) {
  const auto raceMix = KovraAudio::AudioManager::currentSnapshot();
  race->SetEngineState(ENGINESTATE::paused);
  // The second call finds a race that is running already. If it merely toggled the pause, the race
  // would end up paused again.
  for (int press = 0; press < 2; ++press) screen->HidePauseMenu();
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  EXPECT_EQ(KovraAudio::AudioManager::currentSnapshot(), raceMix);
}

TEST_F(RacePauses, DoNotBeginWithTheBackKeyThatSkipsAFilm) {
  race->SetEngineState(ENGINESTATE::rollingStart);
  race->SetEngineState(ENGINESTATE::running);  // the press has ended the film
  // Still in the frame in which the race began to run, so this counts as the press that ended the
  // film and must not pause.
  screen->HandleBackButton();
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  ++Clock::frame;  // the next press is in a later frame. Running a real frame would win the race, since it has no goal.
  screen->HandleBackButton();
  EXPECT_EQ(race->EngineState(), ENGINESTATE::paused);
}

TEST_F(RacePauses, CanEndTheRaceAfterAConfirmation) {
  race->SetEngineState(ENGINESTATE::paused);
  const Ref<MessagePopup> question = AskToQuit();
  ASSERT_TRUE(question);
  question->OnCancelPressed();
  // Gives the first question time to close, so that AskToQuit finds the second one and not the old
  // one.
  Play(1);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::paused);

  const Ref<MessagePopup> secondQuestion = AskToQuit();
  ASSERT_TRUE(secondQuestion);
  secondQuestion->OnConfirmPressed();
  Play(1);
  // Quitting counts as losing the race.
  EXPECT_EQ(race->EngineState(), ENGINESTATE::lostLevel);
}

TEST_F(RacePauses, CoverHintsButNotTheQuestionWhetherToQuit) {
  // Siblings with a lower index are drawn first and lie below the later ones. With the popups at 0
  // and the screen at 1, the screen covers the popups.
  const auto arePopupsCovered = [&] { return popups->PopupContainer()->object->SiblingIndex() < screen->object->SiblingIndex(); };
  ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  race->SetEngineState(ENGINESTATE::paused);
  EXPECT_TRUE(arePopupsCovered());
  // The question is a popup too, so the popups have to rise above the pause menu for it, and sink
  // again after the answer.
  const Ref<MessagePopup> question = AskToQuit();
  ASSERT_TRUE(question);
  EXPECT_FALSE(arePopupsCovered());
  question->OnCancelPressed();
  Play(1);
  EXPECT_TRUE(arePopupsCovered());
}

TEST_F(RacePauses, CannotRestartARaceWhoseRoundHasEnded) {
  race->SetEngineState(ENGINESTATE::paused);
  Storage::User().ProgressData().currentGameMode = Data_Events::ChainEvents().Item(0);
  // The grace period lies just in the past, so the round no longer accepts a restart.
  Storage::User().ProgressData().currentRoundGracePeriodEnds = UnbiasedTime::Now() - 1;
  // Instead of a new race, this brings a message. Confirming it ends the paused race as lost.
  screen->RestartRace();
  Play(1);
  const auto message = popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
  ASSERT_TRUE(message);
  EXPECT_THAT(Texts(message->object), testing::Contains("Round ended"));
  message->OnConfirmPressed();
  Play(1);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::lostLevel);
}

// ---- keys drive the car, or press the buttons of menus and popups

TEST_F(RacePauses, LetKeysPressButtons) {
  EXPECT_TRUE(screen->TakesKeys());
  // The race is the same; only the pause hands the keys from the car to the buttons.
  race->SetEngineState(ENGINESTATE::paused);
  EXPECT_FALSE(screen->TakesKeys());
}

TEST_F(GameHud, KeysDriveEvenIfAHintIsOpen) {
  CreateRace()->SetEngineState(ENGINESTATE::running);
  // A hint over a running race must not take the keys away from the driver. Before the race runs
  // it does take them, as the next test shows.
  ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  EXPECT_TRUE(screen->TakesKeys());
}

TEST_F(GameHud, KeysPressTheButtonsOfPopupsBeforeTheRaceRuns) {
  CreateRace();
  EXPECT_TRUE(screen->TakesKeys());
  ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  EXPECT_FALSE(screen->TakesKeys());
}

// ---- the HUD during a pause, and after it

TEST_F(GameHud, TheMapChangesSidesOnceThePauseIsOver) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  const float oldX = Find("TrackMap")->Transform()->Position().x;
  bench.race->SetEngineState(ENGINESTATE::paused);
  // Changed during the pause, as in the settings of the menu. The map is compared only after the
  // pause has ended.
  UserSettingsData::SetMinimapPositionInverted(true);
  screen->HidePauseMenu();
  constexpr float minDistance = 300;  // pixels; the map moves across the screen
  EXPECT_GT(Find("TrackMap")->Transform()->Position().x, oldX + minDistance);
}

TEST_F(GameHud, TheBoostBarOnlyBurnsDownOutsideOfPauses) {
  using enum HUDBoostBar::BarState;
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  bench.Handling().RefillBoost(1);
  // The boost needs a filled meter, hence the refill before it.
  bench.Handling().TriggerBoost();
  bench.Run(.1f);
  // An assertion, because the rest of the test means nothing unless the bar burns down before the
  // pause.
  ASSERT_EQ(hud->BoostBar()->State(), Burndown);
  bench.race->SetEngineState(ENGINESTATE::paused);
  Play(.5);
  EXPECT_NE(hud->BoostBar()->State(), Burndown);
  screen->HidePauseMenu();
  // The boost was only suspended: it is not triggered again, yet the bar has to return to burning
  // down.
  bench.Run(.1f);
  EXPECT_EQ(hud->BoostBar()->State(), Burndown) << "the boost doesn't continue after the pause";
}
