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
  struct {
    float score;
    int system, width;  // system: see Main::GetSDKLevel
    std::string row;
    int samples;
  } cases[] = {{3481, -1, 1080, "High", -1}, {3480, -1, 1080, "High_75p", 2}, {1741, 29, 1920, "High", -1},
      {1741, 29, 2560, "High_75p", 2}, {1740, -1, 1080, "Medium_75p", 0}, {742, 24, 1080, "Medium", -1},
      {741, 24, 1080, "Medium_75p", 2}, {639, 24, 1080, "Low", 0}, {258, 24, 1080, "Low_75p", 0}};
  for (auto& c : cases) {
    const auto choice = DeviceConfigurator::QualityFor(c.score, c.system, c.width, 720);
    EXPECT_EQ(choice.row->id, c.row) << c.score;
    EXPECT_EQ(choice.samples, c.samples) << c.score;
  }
}

TEST(DeviceConfigurator, KeepsThePlayersQualityAtTheNextStart) {
  const auto ultra = [] { return Data_Common::Quality().Ultra(); };  // never chosen automatically
  world::Make<DeviceConfigurator>();
  UserSettingsData::SetQualityLevel(ultra());
  Reset();
  world::Make<DeviceConfigurator>();
  EXPECT_EQ(UserSettingsData::Quality()->id, ultra()->id);
}

TEST(DeviceConfigurator, SwitchesQualityWhenAGraphicsDriverBreaksOrIsRepaired) {
  const std::string withCard = DeviceConfigurator::QualityFor(1e6f, 29, 1920, 1080).row->id;
  Display::Open(Display::Kind::Window);
  for (const bool isMended : {false, true, false}) {
    Reset();
    Display::emulatesGpu = isMended;  // software rendering takes the place of a card
    world::Make<DeviceConfigurator>();
    EXPECT_EQ(UserSettingsData::Quality()->id == withCard, isMended);
  }
  // Graphics card and software rendering each keep the quality that the player chose for them.
  UserSettingsData::SetQualityLevel(Data_Common::Quality().UltraLow());
  for (const auto& [isMended, quality] : {std::pair(true, withCard), {false, std::string("UltraLow")}}) {
    Reset();
    Display::emulatesGpu = isMended;
    world::Make<DeviceConfigurator>();
    EXPECT_EQ(UserSettingsData::Quality()->id, quality);
  }
  Display::emulatesGpu = false;
  Reset();
  Display::Close();
}

TEST(DeviceConfigurator, DrawsFewerPixelsWithoutAGraphicsCard) {
  EXPECT_EQ(DeviceConfigurator::QualityForSoftwareRendering(720, 1280, 8).row->id, "Low_75p");
  EXPECT_EQ(DeviceConfigurator::QualityForSoftwareRendering(720, 1280, 4).row->id, "Low_50p");
  EXPECT_EQ(DeviceConfigurator::QualityForSoftwareRendering(1920, 1080, 8).row->id, "Low_50p");
}

// Simulates a card that takes `milliseconds` for all pixels, and less in some frames. Returns how many it draws in the end.
static float Draw(CardPixelLimit& pixels, float milliseconds, float all = 3840 * 2160) {
  for (int frame = 0; frame < 1200; ++frame) {
    const float drawn = std::min(all, pixels.MaxPixels());
    pixels.AddFrame((frame % 5 ? 1.f : .6f) * milliseconds * drawn / all, 16, drawn);
  }
  return std::min(all, pixels.MaxPixels());
}

TEST(CardPixels, AreLimitedToWhatASlowCardDrawsInTime) {
  const float large = 3840 * 2160;
  const struct {
    float milliseconds, all, expected;
  } cases[]{{15, large, large}, {40, large, large * .32f}, {4000, large, 500'000}, {40, 640 * 360, 640 * 360}};
  for (auto& c : cases) {
    CardPixelLimit pixels;
    EXPECT_NEAR(Draw(pixels, c.milliseconds, c.all), c.expected, 10) << c.milliseconds;
  }
}

TEST(CardPixels, AreUnlimitedAgainAfterARaceWithABusyCard) {
  const float all = 3840 * 2160;
  CardPixelLimit pixels;
  EXPECT_LT(Draw(pixels, 60), all);
  EXPECT_LT(Draw(pixels, 8), all);  // the limit stays until the race ends
  EXPECT_TRUE(pixels.EndRace());
  EXPECT_EQ(Draw(pixels, 8), all);
}

// In menus, a card may slow down to save power.
TEST(CardPixels, AreUnlimitedAfterMenusAtHalfTheFrameRate) {
  const float all = 3840 * 2160;
  CardPixelLimit pixels;
  for (int frame = 0; frame < 300; ++frame) {
    const bool isMenu = frame < 80;
    EXPECT_FALSE(pixels.AddFrame(isMenu ? 25 : 12, isMenu ? 33 : 16, all)) << frame;
  }
}

TEST(CardPixels, StayLimitedForMoreRacesEachTime) {
  CardPixelLimit pixels;
  std::vector<int> tries;
  for (int race = 1; race <= 30; ++race) {
    Draw(pixels, 40);
    if (pixels.EndRace()) tries.push_back(race);
  }
  EXPECT_EQ(tries, (std::vector{1, 5, 21}));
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
  for (const bool isStrong : {true, false}) {  // while the player hasn't chosen
    UserSettingsData::SetQualityLevel(isStrong ? Data_Common::Quality().High() : Data_Common::Quality().Medium());
    device->GameStateChange(DeviceConfigurator::GameState::MENU, {.force = true});
    EXPECT_EQ(device->TargetFrameRate(), isStrong ? 60 : 30);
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
  Declaration said;
  rain->Declare(said);
  for (auto& field : said.fields)
    if (field.name == "m_MinQuality") field.type->read(field.field, "High", *rain->object);
  auto isThere = [&](Row<DQuality> row) {
    rain->UpdateForQuality(row);
    return rain->object->IsActive();
  };
  auto& rows = Data_Common::Quality();
  EXPECT_TRUE(isThere(rows.High_75p()));
  EXPECT_TRUE(isThere(rows.Ultra()));
  EXPECT_FALSE(isThere(rows.Medium_75p()));
  EXPECT_FALSE(isThere(rows.EditorTools()));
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
  ASSERT_TRUE(
      world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::AgeGate && !UIScreenManager::Transitioning(); }));
  UI::AgeGateScreen::Instance->SetAge(29);
  UI::AgeGateScreen::Instance->OnPressConfirmAge();
  AnswerTerms("DeclineButton");
  EXPECT_TRUE(Storage::User().IsAdult());
  EXPECT_FALSE(UserSettingsData::GDPR_HasConsented());
  bool isKept = false;
  // As the home screen does.
  Storage::User().SettingsData().UpdateLegacyGDPRConsent(
      {UI::AgeGateScreen::Instance.Get(), [&](Row<DServerCall>, int) { isKept = true; }});
  EXPECT_TRUE(isKept);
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
  for (const bool isYes : {false, true}) {
    ::Main::QuitApp();
    world::Play(1);
    const auto asked = popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
    ASSERT_TRUE(asked);
    if (isYes) asked->OnConfirmPressed();
    else asked->OnCancelPressed();
    world::Play(1);
    EXPECT_EQ(Program::isQuitting, isYes);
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
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::UserStart) << "nobody signs in twice";
  EXPECT_TRUE(AdsManager::IsSupersonicRewardReady());
}

// Plays with the server that the game starts itself.
TEST(Boot, LeadsANewPlayerThroughTheAgeGateToTheFirstRace) {
  world::CapturedLog log;
  Storage::Set("QualitySet147", true);  // so that no quality is chosen automatically
  Scenes::Load("Splash");
  ASSERT_TRUE(world::Await([] { return Splash::CurrentState == Splash::SplashState::SPLASH_LEGAL; }));
  world::Play(2);
  EXPECT_TRUE(Splash::CurrentState == Splash::SplashState::SPLASH_LEGAL);  // waits for the player
  SceneObject::Find("GotItButton")->Get<KovraButton>()->Press();
  ASSERT_TRUE(
      world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::AgeGate && !UIScreenManager::Transitioning(); }));
  ASSERT_TRUE(world::Await([] { return !Splash::IsInstantiated(); }));
  EXPECT_EQ(Scenes::Active(), "Main");
  EXPECT_TRUE(ToastManager::IsInstantiated()) << "the toast manager was destroyed together with the splash screen";
  const Ref<CrashReporter> crashReporter = SceneObject::Find("AndroidHockey")->Get<CrashReporter>();
  EXPECT_FALSE(crashReporter->IsEnabled()) << "the player's age isn't known yet";

  Ref<UI::AgeGateScreen> gate = UI::AgeGateScreen::Instance;
  EXPECT_EQ(gate->object->FindDescendant("Terms")->All<KovraButton>(Scope::Descendants).size(), 2u) << "links";
  gate->object->FindDescendant("AgeSlider")->Get<Slider>()->SetValue(.29f);
  gate->OnPressConfirmAge();
  AnswerTerms("ConsentButton");
  EXPECT_EQ(Storage::User().GetAge(), 29);
  EXPECT_TRUE(UserSettingsData::GDPR_HasConsented());
  EXPECT_TRUE(world::Await([&] { return crashReporter->IsEnabled(); }));

  ASSERT_TRUE(world::Await(
      [] { return UIScreenManager::CurrentScreen() == UIScreenType::TrainingIntro && !UIScreenManager::Transitioning(); }));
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

  const Row<DRace> race = RaceLoader::Instance()->CurrentRace();  // a second attempt skips the film
  EXPECT_FALSE(RaceLoader::Instance()->IsRetry());
  RaceLoadOptions again;
  again.ForceUnloadCurrentRace = true;
  RaceLoader::LoadRaceAndStart(race, again);
  EXPECT_TRUE(world::Await([] { return RaceLoader::Instance()->IsRetry() && RaceLoader::Instance()->CurrentRaceHasLoaded(); }, 60));
  EXPECT_TRUE(world::Await([] { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }, 15));

  race->SetDynamicLevelReference(nullptr);  // a race that fails to load leads back to the menu
  race->level = "nowhere";
  RaceLoader::LoadRaceAndStart(race, again);
  ASSERT_TRUE(world::Await([] { return !RaceLoader::Instance()->RaceActive() && !UIScreenManager::Transitioning(); }));
  world::Play(2);
  EXPECT_TRUE(log.Has("can't be started: its set-up failed"));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::TrainingIntro);
  EXPECT_FALSE(CountdownTimersManager::PauseAllTimers()) << "the timers of the menus are still paused";
  EXPECT_FALSE(GameEngine::IsInstantiated());
  EXPECT_FALSE(UI::Spinner::IsVisible());
  EXPECT_FALSE(UI::Fader::Instance()->object->Get<Canvas>()->IsEnabled());
}
