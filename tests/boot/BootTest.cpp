// From the launch to the first screen.
#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "engine/core/Program.h"
#include "engine/core/Scenes.h"
#include "engine/device/CrashReporter.h"
#include "engine/render/Display.h"
#include "game/boot/Automation.h"
#include "game/boot/CardPixelLimit.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/boot/Main.h"
#include "game/boot/Splash.h"
#include "game/data/sheets/common/Quality.h"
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

REGISTER(NotingScreen);

TEST(DeviceConfigurator, PicksAQualityForTheProcessor) {
  const struct {
    float processorScore;
    int systemVersion;  // see Main::GetSDKLevel
    int width;          // pixels
    std::string quality;
    int samples;  // per pixel; -1: the default of the quality
  } cases[] = {
      {3481, -1, 1080, "High", -1},
      {3480, -1, 1080, "High_75p", 2},
      {1741, 29, 1920, "High", -1},
      {1741, 29, 2560, "High_75p", 2},
      {1740, -1, 1080, "Medium_75p", 0},
      {742, 24, 1080, "Medium", -1},
      {741, 24, 1080, "Medium_75p", 2},
      {639, 24, 1080, "Low", 0},
      {258, 24, 1080, "Low_75p", 0},
  };
  for (auto& c : cases) {
    const auto choice = DeviceConfigurator::QualityFor(c.processorScore, c.systemVersion, c.width, 720);
    EXPECT_EQ(choice.row->id, c.quality) << "score " << c.processorScore;
    EXPECT_EQ(choice.samples, c.samples) << "score " << c.processorScore;
  }
}

TEST(DeviceConfigurator, KeepsThePlayersQualityAtTheNextStart) {
  const auto ultra = [] { return Data_Common::Quality().Ultra(); };  // a quality that is never chosen automatically
  world::Make<DeviceConfigurator>();
  UserSettingsData::SetQualityLevel(ultra());
  Reset();
  world::Make<DeviceConfigurator>();
  EXPECT_EQ(UserSettingsData::Quality()->id, ultra()->id);
}

TEST(DeviceConfigurator, SwitchesQualityWhenAGraphicsDriverBreaksOrIsRepaired) {
  const std::string cardQuality = DeviceConfigurator::QualityFor(1e6f, 29, 1920, 1080).row->id;
  Display::Open(Display::Kind::Window);
  const auto restart = [](bool hasWorkingDriver) {
    Reset();
    Display::emulatesGpu = hasWorkingDriver;  // the test has no graphics card, so software rendering takes its place
    world::Make<DeviceConfigurator>();
  };
  for (const bool hasWorkingDriver : {false, true, false}) {
    restart(hasWorkingDriver);
    EXPECT_EQ(UserSettingsData::Quality()->id == cardQuality, hasWorkingDriver);
  }
  // Graphics card and software rendering each keep the quality that the player chose for them.
  UserSettingsData::SetQualityLevel(Data_Common::Quality().UltraLow());
  restart(true);
  EXPECT_EQ(UserSettingsData::Quality()->id, cardQuality);
  restart(false);
  EXPECT_EQ(UserSettingsData::Quality()->id, "UltraLow");
  Display::emulatesGpu = false;
  Reset();
  Display::Close();
}

TEST(DeviceConfigurator, DrawsFewerPixelsWithoutAGraphicsCard) {
  EXPECT_EQ(DeviceConfigurator::QualityForSoftwareRendering(720, 1280, 8).row->id, "Low_75p");
  EXPECT_EQ(DeviceConfigurator::QualityForSoftwareRendering(720, 1280, 4).row->id, "Low_50p");
  EXPECT_EQ(DeviceConfigurator::QualityForSoftwareRendering(1920, 1080, 8).row->id, "Low_50p");
}

static constexpr float pixelsOf4K = 3840 * 2160;

// Simulates a card that takes `milliseconds` for the whole window, and less in some frames. Returns the number of pixels that it
// draws in the end.
static float Draw(CardPixelLimit& limit, float milliseconds, float windowPixels = pixelsOf4K) {
  for (int frame = 0; frame < 1200; ++frame) {
    const float drawnPixels = std::min(windowPixels, limit.MaxPixels());
    const float load = frame % 5 ? 1.f : .6f;
    limit.AddFrame(load * milliseconds * drawnPixels / windowPixels, 16, drawnPixels);
  }
  return std::min(windowPixels, limit.MaxPixels());
}

TEST(CardPixels, AreLimitedToWhatASlowCardDrawsInTime) {
  const struct {
    float milliseconds, windowPixels, drawnPixels;
  } cases[] = {
      {15, pixelsOf4K, pixelsOf4K},
      {40, pixelsOf4K, pixelsOf4K * .32f},
      {4000, pixelsOf4K, 500'000},
      {40, 640 * 360, 640 * 360},
  };
  for (auto& c : cases) {
    CardPixelLimit limit;
    EXPECT_NEAR(Draw(limit, c.milliseconds, c.windowPixels), c.drawnPixels, 10) << c.milliseconds << " ms";
  }
}

TEST(CardPixels, AreUnlimitedAgainAfterARaceWithABusyCard) {
  CardPixelLimit limit;
  EXPECT_LT(Draw(limit, 60), pixelsOf4K);
  EXPECT_LT(Draw(limit, 8), pixelsOf4K) << "the limit stays until the race ends";
  EXPECT_TRUE(limit.EndRace());
  EXPECT_EQ(Draw(limit, 8), pixelsOf4K);
}

// In menus, a card may slow down to save power.
TEST(CardPixels, AreUnlimitedAfterMenusAtHalfTheFrameRate) {
  CardPixelLimit limit;
  for (int frame = 0; frame < 300; ++frame) {
    const bool isMenu = frame < 80;
    EXPECT_FALSE(limit.AddFrame(isMenu ? 25 : 12, isMenu ? 33 : 16, pixelsOf4K)) << "frame " << frame;
  }
}

TEST(CardPixels, StayLimitedForMoreRacesEachTime) {
  CardPixelLimit limit;
  std::vector<int> unlimitedAfter;  // numbers of races
  for (int race = 1; race <= 30; ++race) {
    Draw(limit, 40);
    if (limit.EndRace()) unlimitedAfter.push_back(race);
  }
  EXPECT_EQ(unlimitedAfter, (std::vector{1, 5, 21}));
}

TEST(DeviceConfigurator, AdaptsTheResolutionToTheWindow) {
  Storage::Set("QualitySet147", true);      // so that no quality is chosen automatically
  UserTutorialData::AknowledgeLandscape();  // allows both orientations
  UserSettingsData::SetQualityLevel(Data_Common::Quality().High_75p());
  Screen::SetDeviceSize(1280, 720);
  world::Make<DeviceConfigurator>();
  for (const Vector2& window : {Vector2(1280, 720), Vector2(1920, 1000), Vector2(600, 1000), Vector2(1280, 720)}) {
    Screen::SetDeviceSize(int(window.x), int(window.y));
    world::Play(.5f);
    EXPECT_EQ(Vector2(Screen::Width(), Screen::Height()), window * .75f);
  }
  UserSettingsData::SetQualityLevel(Data_Common::Quality().High_50p());
  world::Play(.1f);
  EXPECT_EQ(Vector2(Screen::Width(), Screen::Height()), Vector2(640, 360));
}

TEST(DeviceConfigurator, AppliesThePlayersScreenOrientation) {
  UserTutorialData::AknowledgeLandscape();
  for (const ScreenOrientation chosen : {ScreenOrientation::Portrait, ScreenOrientation::LandscapeLeft}) {
    UserSettingsData::SetSavedScreenOrientation(chosen);
    DeviceConfigurator::ToggleScreenAutoRotation();  // as at each start
    EXPECT_EQ(Screen::Orientation(), chosen);
  }
}

TEST(DeviceConfigurator, AppliesTheBatterySavingSettingAtOnce) {
  const auto device = world::Make<DeviceConfigurator>();
  // Until the player changes the setting, it depends on the quality.
  for (const bool isHighQuality : {true, false}) {
    UserSettingsData::SetQualityLevel(isHighQuality ? Data_Common::Quality().High() : Data_Common::Quality().Medium());
    device->GameStateChange(DeviceConfigurator::GameState::MENU, {.force = true});
    EXPECT_EQ(device->TargetFrameRate(), isHighQuality ? 60 : 30);
  }
  for (const bool saves : {true, false}) {
    UserSettingsData::SetBatterySavingMenus(saves);
    device->GameStateChange(DeviceConfigurator::GameState::MENU, {.force = true});
    EXPECT_EQ(device->TargetFrameRate(), saves ? 30 : 60);
    device->GameStateChange(DeviceConfigurator::GameState::GAME_PLAY);
    EXPECT_EQ(device->TargetFrameRate(), 60);
  }
}

TEST(QualityEnabled, ActivatesItsObjectFromTheMinimumQualityOn) {
  auto rain = world::Make<Kovra::QualityEnabled>();
  Declaration declaration;
  rain->Declare(declaration);
  for (auto& field : declaration.fields)
    if (field.name == "m_MinQuality") field.type->read(field.field, "High", *rain->object);
  auto isActiveAt = [&](Row<DQuality> quality) {
    rain->UpdateForQuality(quality);
    return rain->object->IsActive();
  };
  auto& qualities = Data_Common::Quality();
  EXPECT_TRUE(isActiveAt(qualities.High_75p()));
  EXPECT_TRUE(isActiveAt(qualities.Ultra()));
  EXPECT_FALSE(isActiveAt(qualities.Medium_75p()));
  EXPECT_FALSE(isActiveAt(qualities.EditorTools()));
}

static bool AwaitScreen(UIScreenType screen) {
  return world::Await([screen] { return UIScreenManager::CurrentScreen() == screen && !UIScreenManager::Transitioning(); });
}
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
  bool hasAnswered = false;
  // As the home screen does.
  Storage::User().SettingsData().UpdateLegacyGDPRConsent(
      {UI::AgeGateScreen::Instance.Get(), [&](Row<DServerCall>, int) { hasAnswered = true; }});
  EXPECT_TRUE(hasAnswered);
  EXPECT_FALSE(UserSettingsData::GDPR_HasConsented());
}

TEST(Automation, RefusesIncompleteTutorialSteps) {
  Storage::Set("account_userID", int64_t(7));
  UnbiasedTime::HasSyncedServerTime = true;
  for (const char* step : {"VersusRace1", "VersusRace1=", "VersusRace1=99999999999", "NoSuchTutorial=1"}) {
    Program::arguments = {"--tutorial", step};
    EXPECT_THROW(Automation::CheckCommandLineForTutorial(), std::invalid_argument) << step;
  }
  Program::arguments = {"--tutorial", "VersusRace1=2"};
  Automation::CheckCommandLineForTutorial();
  EXPECT_EQ(Storage::User().TutorialData().GetTutorialProgress(Tutorial::VersusRace1), 2);
  Program::arguments.clear();
}

TEST_F(Interface, QuittingNeedsAConfirmation) {
  world::Make<::Main>();
  for (const bool agrees : {false, true}) {
    ::Main::QuitApp();
    world::Play(1);
    const auto question = popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
    ASSERT_TRUE(question);
    if (agrees) question->OnConfirmPressed();
    else question->OnCancelPressed();
    world::Play(1);
    EXPECT_EQ(Program::isQuitting, agrees);
    Program::isQuitting = false;
  }
}

// The bonus opens the rewards screen instead of the home screen. Adverts have to be available all the same.
TEST_F(Interface, AReturningPlayerGetsABonusAndAdverts) {
  SignIn();
  UserData& user = Storage::User();
  user.SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, {});
  user.TutorialData().SetAllTutorialsAsCompleted();
  const int64_t aWeekAgo = UnbiasedTime::Now() - int64_t(7) * 24 * 3600 * Clock::TicksPerSecond;
  user.StatsData().ParseStatsData(Value::Map{{"lastPlayed", aWeekAgo}, {"lastVersion", "1.8"}});
  EXPECT_FALSE(AdsManager::IsSupersonicRewardReady());
  for (const std::string screen : {"screens/UpdatingContentScreen", "screens/UserStartScreen"})  // the real templates
    Templates::SetText(screen, ReadAsset("templates/" + screen + ".json"));
  Go(UIScreenType::UpdatingContent);
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); }));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::UserStart) << "the player is asked to sign in again";
  EXPECT_TRUE(AdsManager::IsSupersonicRewardReady());
}

// The first start, in steps. Plays with the server that the game starts itself.
struct FirstStart : testing::Test {
  world::CapturedLog log;
  void PassSplash();
  void PassAgeGate();
  void StartFirstRace();
  void RetryRace();
  void StartBrokenRace();
};

void FirstStart::PassSplash() {
  Storage::Set("QualitySet147", true);  // so that no quality is chosen automatically
  Scenes::Load("Splash");
  ASSERT_TRUE(world::Await([] { return Splash::CurrentState == Splash::SplashState::SPLASH_LEGAL; }));
  world::Play(2);
  EXPECT_TRUE(Splash::CurrentState == Splash::SplashState::SPLASH_LEGAL);  // waits for the player
  SceneObject::Find("GotItButton")->Get<KovraButton>()->Press();
  ASSERT_TRUE(AwaitScreen(UIScreenType::AgeGate));
  ASSERT_TRUE(world::Await([] { return !Splash::IsInstantiated(); }));
  EXPECT_EQ(Scenes::Active(), "Main");
  EXPECT_TRUE(ToastManager::IsInstantiated()) << "the toast manager was destroyed together with the splash screen";
}

void FirstStart::PassAgeGate() {
  const Ref<CrashReporter> crashReporter = SceneObject::Find("AndroidHockey")->Get<CrashReporter>();
  EXPECT_FALSE(crashReporter->IsEnabled()) << "the player's age isn't known yet";
  const Ref<UI::AgeGateScreen> gate = UI::AgeGateScreen::Instance;
  EXPECT_EQ(gate->object->FindDescendant("Terms")->All<KovraButton>(Scope::Descendants).size(), 2u) << "number of links";
  gate->object->FindDescendant("AgeSlider")->Get<Slider>()->SetValue(.29f);
  gate->OnPressConfirmAge();
  AnswerTerms("ConsentButton");
  EXPECT_EQ(Storage::User().GetAge(), 29);
  EXPECT_TRUE(UserSettingsData::GDPR_HasConsented());
  EXPECT_TRUE(world::Await([&] { return crashReporter->IsEnabled(); }));
}

void FirstStart::StartFirstRace() {
  ASSERT_TRUE(AwaitScreen(UIScreenType::TrainingIntro));
  Ref<UI::TrainingIntroScreen> intro = UIScreenManager::GetCurrentScreenInstance<UI::TrainingIntroScreen>();
  intro->OnClickBypass();  // ignored until the introduction has finished
  world::Play(5);
  EXPECT_FALSE(RaceLoader::Instance()->RaceActive());
  intro->OnClickBypass();
  intro->OnClickBypass();
  ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
  EXPECT_EQ(RaceLoader::Instance()->CurrentRace(), Data_Gameplay::TrainingRaces().Item(0));
  EXPECT_TRUE(world::Await([] { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }, 60));
  EXPECT_FALSE(log.Has("FATAL"));
  EXPECT_FALSE(log.Has("Another race"));
  EXPECT_FALSE(RaceLoader::Instance()->IsRetry());
}

static void LoadAgain(Row<DRace> race) {
  RaceLoadOptions options;
  options.ForceUnloadCurrentRace = true;
  RaceLoader::LoadRaceAndStart(race, options);
}

void FirstStart::RetryRace() {
  LoadAgain(RaceLoader::Instance()->CurrentRace());
  EXPECT_TRUE(world::Await([] { return RaceLoader::Instance()->IsRetry() && RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
  EXPECT_TRUE(world::Await([] { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }, 15));
}

void FirstStart::StartBrokenRace() {
  const Row<DRace> race = RaceLoader::Instance()->CurrentRace();
  race->SetDynamicLevelReference(nullptr);
  race->level = "nowhere";
  LoadAgain(race);
  ASSERT_TRUE(world::Await([] { return !RaceLoader::Instance()->RaceActive() && !UIScreenManager::Transitioning(); }));
  world::Play(2);
  EXPECT_TRUE(log.Has("can't be started: its set-up failed"));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::TrainingIntro);
  EXPECT_FALSE(CountdownTimersManager::PauseAllTimers()) << "the timers of the menus are still paused";
  EXPECT_FALSE(GameEngine::IsInstantiated());
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_FALSE(UI::Fader::Instance()->object->Get<Canvas>()->IsEnabled());
}

TEST_F(FirstStart, LeadsThroughTheAgeGateToTheFirstRace) {
  ASSERT_NO_FATAL_FAILURE(PassSplash());
  ASSERT_NO_FATAL_FAILURE(PassAgeGate());
  ASSERT_NO_FATAL_FAILURE(StartFirstRace());
  ASSERT_NO_FATAL_FAILURE(RetryRace());
  StartBrokenRace();  // leads back to the menu
}
