// Tests of the game's start, from the launch to the first screen.
#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "engine/core/Program.h"
#include "engine/core/Scenes.h"
#include "engine/device/CrashReporter.h"
#include "game/boot/Main.h"
#include "game/boot/Splash.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/services/AdsManager.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/loading/StartScreens.h"
#include "ui/missions/ToastManager.h"
#include "ui/training/TrainingIntroScreen.h"

using namespace engine;

REGISTER(RecordingScreen);  // used by the templates of Interface

// Also waits for the end of the transition, since a screen can already be the current one while it
// is still moving in. The result is false if the screen doesn't come, so callers assert it.
static bool AwaitScreen(UIScreenType screen) {
  return world::Await([screen] { return UIScreenManager::CurrentScreen() == screen && !UIScreenManager::Transitioning(); });
}
// Sets the toggle before it presses the button, then waits for the login that follows either
// answer. A failed ASSERT leaves only this function, not the test that calls it.
static void AnswerTerms(const char* button) {
  ASSERT_TRUE(world::Await([&] { return SceneObject::Find(button); }));
  world::Play(1);
  SceneObject::Find("Toggle")->Get<Toggle>()->SetValue(true);
  SceneObject::Find(button)->Get<KovraButton>()->Press();
  EXPECT_TRUE(world::Await([] { return Storage::User().IsLoggedIn(); }));
}

TEST(Boot, AcceptsThatTermsAreDeclined) {
  Scenes::Load("Main");
  ASSERT_TRUE(AwaitScreen(UIScreenType::AgeGate));
  UI::AgeGateScreen::Instance->SetAge(29);
  UI::AgeGateScreen::Instance->OnPressConfirmAge();
  AnswerTerms("DeclineButton");
  EXPECT_TRUE(Storage::User().IsAdult());
  EXPECT_FALSE(UserSettingsData::GDPR_HasConsented());
  // The callback has to run even though the player declined, or whoever waits for the answer would
  // be stuck. It is checked straight after the call, so the answer must not be delayed.
  bool hasAnswered = false;
  // The home screen makes the same call.
  Storage::User().SettingsData().UpdateLegacyGDPRConsent(
      {UI::AgeGateScreen::Instance.Get(), [&](Row<DServerCall>, int) { hasAnswered = true; }});
  EXPECT_TRUE(hasAnswered);
  EXPECT_FALSE(UserSettingsData::GDPR_HasConsented());
}

TEST_F(Interface, QuittingNeedsAConfirmation) {
  world::Make<::Main>();
  // Refuses first, because the app has to survive that for the second question to be asked.
  for (const bool agrees : {false, true}) {
    ::Main::QuitApp();
    world::Play(1);
    const auto question = popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
    ASSERT_TRUE(question);
    if (agrees) question->OnConfirmPressed();
    else question->OnCancelPressed();
    world::Play(1);
    EXPECT_EQ(Program::isQuitting, agrees);
    // The flag is global and would otherwise still be set for the tests that follow.
    Program::isQuitting = false;
  }
}

// Simulates the return of a player after a week, which brings a bonus. The player has completed the tutorials.
static void ReturnAfterAWeek() {
  UserData& user = Storage::User();
  user.TutorialData().SetAllTutorialsAsCompleted();
  // A week has 604800 seconds. The first factor is 64 bits wide and so makes the whole product 64
  // bits wide; an int would overflow with more than about 3550 ticks per second.
  const int64_t aWeekAgo = UnbiasedTime::Now() - int64_t(7) * 24 * 3600 * Clock::TicksPerSecond;
  user.StatsData().ParseStatsData(Value::Map{{"lastPlayed", aWeekAgo}, {"lastVersion", "1.8"}});
}

// A character presents the bonus before the home screen opens. Adverts have to be available all the same.
TEST_F(Interface, AReturningPlayerGetsABonusAndAdverts) {
  SignIn();
  Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, {});
  ReturnAfterAWeek();
  // Shows that adverts become available on the way to the start screen and weren't ready from the
  // outset.
  EXPECT_FALSE(AdsManager::IsSupersonicRewardReady());
  for (const std::string screen : {"screens/UpdatingContentScreen", "screens/UserStartScreen"})  // the real templates
    Templates::SetText(screen, ReadAsset("templates/" + screen + ".json"));
  Go(UIScreenType::UpdatingContent);
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); }));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::UserStart) << "the bonus isn't presented on the start screen";
  EXPECT_TRUE(AdsManager::IsSupersonicRewardReady());
}

// The first start, on the server that the game starts itself. The test at the end of the file calls these steps in order.
struct FirstStart : testing::Test {
  // Captures the log for all steps together, so a check in a later step also sees messages from
  // earlier ones.
  world::CapturedLog log;
  void PassSplash();
  void PassAgeGate();
  void StartFirstRace();
  void RetryRace();
  void StartBrokenRace();
};

void FirstStart::PassSplash() {
  Storage::Set("QualitySet147", true);  // as if a quality had been chosen, so that the processor isn't measured
  Scenes::Load("Splash");
  ASSERT_TRUE(world::Await([] { return Splash::CurrentState == Splash::SplashState::SPLASH_LEGAL; }));
  world::Play(2);
  EXPECT_TRUE(Splash::CurrentState == Splash::SplashState::SPLASH_LEGAL);  // the splash screen waits for the player
  SceneObject::Find("GotItButton")->Get<KovraButton>()->Press();
  ASSERT_TRUE(AwaitScreen(UIScreenType::AgeGate));
  // The age gate can be shown before the splash screen is gone, so its removal is awaited
  // separately. Only then does the check of the toast manager prove anything.
  ASSERT_TRUE(world::Await([] { return !Splash::IsInstantiated(); }));
  EXPECT_EQ(Scenes::Active(), "Main");
  EXPECT_TRUE(ToastManager::IsInstantiated()) << "the toast manager was destroyed together with the splash screen";
}

void FirstStart::PassAgeGate() {
  const Ref<CrashReporter> crashReporter = SceneObject::FindInScenes<CrashReporter>();
  EXPECT_FALSE(crashReporter->IsEnabled()) << "the player's age isn't known yet";
  const Ref<UI::AgeGateScreen> gate = UI::AgeGateScreen::Instance;
  EXPECT_EQ(gate->object->FindDescendant("Terms")->All<KovraButton>(Scope::Descendants).size(), 2u) << "number of links";
  constexpr float highestAge = 100;  // at the slider's end
  // The slider takes a share of its length: 29 / 100 = .29, which has to come back as an age of 29
  // below.
  gate->object->FindDescendant("AgeSlider")->Get<Slider>()->SetValue(29 / highestAge);
  gate->OnPressConfirmAge();
  AnswerTerms("ConsentButton");
  EXPECT_EQ(Storage::User().GetAge(), 29);
  EXPECT_TRUE(UserSettingsData::GDPR_HasConsented());
  // Reporting may begin only after the player has given both age and consent. It is awaited, as it
  // needn't be enabled in the same frame as the login.
  EXPECT_TRUE(world::Await([&] { return crashReporter->IsEnabled(); }));
}

void FirstStart::StartFirstRace() {
  ASSERT_TRUE(AwaitScreen(UIScreenType::TrainingIntro));
  Ref<UI::TrainingIntroScreen> intro = UIScreenManager::GetCurrentScreenInstance<UI::TrainingIntroScreen>();
  intro->OnClickBypass();  // ignored until the introduction has finished
  world::Play(5);
  // Five seconds after the early press no race may be active, which shows that the press was
  // ignored and not just postponed.
  EXPECT_FALSE(RaceLoader::Instance()->RaceActive());
  intro->OnClickBypass();
  // A double press, as an impatient player makes it. The race must be loaded once only, which the
  // log and IsRetry confirm below.
  intro->OnClickBypass();
  ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
  EXPECT_EQ(RaceLoader::Instance()->CurrentRace(), Data_Gameplay::TrainingRaces().Item(0));
  EXPECT_TRUE(world::Await([] { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }, 60));
  EXPECT_FALSE(log.Has("FATAL"));
  EXPECT_FALSE(log.Has("Another race")) << "the second press has loaded the race again";
  EXPECT_FALSE(RaceLoader::Instance()->IsRetry());
}

static void LoadAgain(Row<DRace> race) {
  RaceLoadOptions options;
  // The race to load is the one that is already running, so it has to be unloaded first.
  options.ForceUnloadCurrentRace = true;
  RaceLoader::LoadRaceAndStart(race, options);
}

void FirstStart::RetryRace() {
  LoadAgain(RaceLoader::Instance()->CurrentRace());
  // Asks for IsRetry too, because the race from the previous step had also loaded and could
  // satisfy the second condition by itself.
  EXPECT_TRUE(world::Await([] { return RaceLoader::Instance()->IsRetry() && RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
  EXPECT_TRUE(world::Await([] { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }, 15));
}

// Breaks the data of the current race and doesn't restore it, so no step that needs this race can
// follow. The checks then go through what a failed start could leave behind: paused timers, the
// race engine, the spinner and the fader.
void FirstStart::StartBrokenRace() {
  const Row<DRace> race = RaceLoader::Instance()->CurrentRace();
  race->SetDynamicLevelReference(nullptr);
  race->level = "nowhere";
  LoadAgain(race);
  ASSERT_TRUE(world::Await([] { return !RaceLoader::Instance()->RaceActive() && !UIScreenManager::Transitioning(); }));
  world::Play(2);
  EXPECT_TRUE(log.Has("can't be started: its set-up failed"));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::TrainingIntro);
  // The result tells whether the timers were paused already, so false means that they were running
  // until this call.
  EXPECT_FALSE(CountdownTimersManager::PauseAllTimers()) << "the timers of the menus are still paused";
  EXPECT_FALSE(GameEngine::IsInstantiated());
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_FALSE(UI::Fader::Instance()->object->Get<Canvas>()->IsEnabled());
}

TEST_F(FirstStart, LeadsThroughTheAgeGateToTheFirstRace) {
  // Each step continues from the screen or race that the previous one reached. A failed ASSERT
  // would only leave its own step, so the macro ends the whole test instead of letting later steps
  // fail for the same reason.
  ASSERT_NO_FATAL_FAILURE(PassSplash());
  ASSERT_NO_FATAL_FAILURE(PassAgeGate());
  ASSERT_NO_FATAL_FAILURE(StartFirstRace());
  ASSERT_NO_FATAL_FAILURE(RetryRace());
  StartBrokenRace();  // leads back to the menu
}
