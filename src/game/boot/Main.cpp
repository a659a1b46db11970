/*
 * Builds the first scene, starts the game's services and handles what happens around the game:
 * idle time, loss of focus, links and quitting. OnAwake prepares the device settings and the data
 * folder, and AtFirstFrame then starts audio, language and tracking. Afterwards EachFrame counts
 * frames and, between races, keeps the server session, the login and the push registration up to
 * date. Most decisions depend on the player's data in Storage::User().
 */
#include "game/boot/Main.h"
#include <filesystem>
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/core/Program.h"
#include "engine/core/Register.h"
#include "engine/core/Scenes.h"
#include "engine/device/CrashReporter.h"
#include "engine/device/Device.h"
#include "engine/interface/Template.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/server/ServerSession.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/GameEngine.h"
#include "game/services/DNotifications.h"
#include "game/services/DTracking.h"
#include "game/services/PlayFabAuthService.h"
#include "game/services/PushNotificationManager.h"
#include "game/services/external/CustomerSupport.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
namespace fs = std::filesystem;

REGISTER(Main);
SCENE(Main) {
  SceneObject::Create("Main", scene)->Add<::Main>();
  SceneObject::Create("Timers", scene)->Add<Timers>();
  SceneObject::Create("Assets", scene)->Add<Assets>();
  SceneObject::Create("DeviceScreen", scene)->Add<Kovra::DeviceScreen>();
  // The crash reporter is off until the player is known to be an adult. As a part of a template, it can't start before that.
  Owned<SceneObject> crashReporter = SceneObject::CreateTemplate("AndroidHockey");  // the object's name on all platforms
  crashReporter->Add<CrashReporter>()->SetEnabled(false);
  // EnableCrashReporter later searches the scenes for this component, so the object has to be in
  // one even while it is switched off.
  SceneObject::AddToScene(std::move(crashReporter), scene);
  DeviceConfigurator::ToggleScreenAutoRotation();
  Templates::Make("ui/UI", scene);
}

void Main::OnAwake() {
  QuonLog::SetPriorityMode(QuonLog::Importance::Beta);
  Timers::Reset();
  // At the first start this also measures the processor and chooses the quality level, which takes
  // a few milliseconds.
  DeviceConfigurator::InstantiateIfRequired();
  // Comes before the clean-up of thumbnails, which goes through folders that are created here.
  CreateExternalDirectories();
  RemoveProblematicThumbnailFiles();
  CarThumbs::DeleteOutdatedThumbs();
  ColorGradeManager::EnableGrading();
}

void Main::AtFirstFrame() {
  Timers::Reset();  // keeps the time for loading the first scene from counting as a frame
  KovraAudio::AudioManager::Initialize();
  KovraAudio::AudioManager::PlayArrivalMusic();
  DCopy::SetLanguage(DCopy::Language());  // stores the system's language at the first start
  StartRoutine(DTracking::StartTrackingQueue());
  InitAnalyticsAndDebuggingSystems();
}

static void EnableCrashReporter() {
  // A missing reporter is only logged, and the start continues without it.
  const Ref<CrashReporter> reporter = SceneObject::FindInScenes<CrashReporter>();
  if (reporter) reporter->SetEnabled(true);
  else LogError("the crash reporter is missing");
}

void Main::InitAnalyticsAndDebuggingSystems() {
  // The age decides only about the crash reporter. Consent for tracking is applied in either case.
  if (Storage::User().IsAdult()) EnableCrashReporter();
  DTracking::ApplyConsent();
}

// ---- the player's data folder

static constexpr const char* thumbnailFolders[] = {"CarsThumbs/Currents", "CarsThumbs/Favourites", "CarsThumbs/Special"};

static void CreateDataFolder(const std::string& path) {
  std::error_code error;
  // Creates missing parent folders, too, so "CarsThumbs/Currents" needs no separate call for
  // "CarsThumbs". A folder that already exists is no error, which lets this run at every start.
  // Other failures are logged and don't stop the game.
  fs::create_directories(fs::path(Files::DataFolder()) / path, error);
  if (error) LogError("the folder " + path + " can't be created: " + error.message());
}

// Creates the folders for pictures of cars and events, and for recordings of the player's races. Folders of newer events are
// created with their first picture.
void Main::CreateExternalDirectories() {
  for (const char* folder : {"kovra", "localGhosts", "CommunityEventImages", "ChallengeImages", "VersusImages"})
    CreateDataFolder(folder);
  for (const char* folder : thumbnailFolders) CreateDataFolder(folder);
  for (const char* series : {"HeroEscort", "HeroSupra"}) CreateDataFolder(std::string("SpecialEventImages/") + series);
  for (const char* chainEvent : {"VorlanEasy", "VorlanMedium", "VorlanHard", "DreskEasy", "DreskMedium", "DreskHard"})
    CreateDataFolder(std::string("ChainEventImages/") + chainEvent);
}

// Deletes thumbnails that are too small to be complete, once per installation. The key is stored
// last, so a run that is interrupted is repeated at the next start. It is stored even if a file
// couldn't be deleted.
void Main::RemoveProblematicThumbnailFiles() {
  static constexpr const char* doneKey = "172AndroidThumbs";  // stored by earlier versions, too
  static constexpr uintmax_t minValidSize = 17400;            // bytes; pictures that were saved completely are larger
  if (Settings::Has(doneKey)) return;

  for (const char* folder : thumbnailFolders) {
    std::error_code error;
    // With an error code, a folder that can't be opened gives an empty loop instead of an
    // exception.
    for (auto& file : fs::directory_iterator(fs::path(Files::DataFolder()) / folder, error)) {
      // A file of 17399 bytes is deleted, and one of 17400 bytes stays. If the size can't be read,
      // file_size returns the largest possible number, so the file is kept. Subfolders are
      // skipped.
      if (!file.is_regular_file(error) || file.file_size(error) >= minValidSize) continue;
      LogError("CheckOneThumbnailDirectory Bad File Found:[" + file.path().filename().string() + "] Size:[" +
          std::to_string(file.file_size(error)) + "]");
      fs::remove(file, error);
    }
  }

  Settings::SetInt(doneKey, 1);
}

// ---- periodic tasks

void Main::EachFrame() {
  ++framesSinceCheck;
  if (framesSinceCheck < CheckAfterFrames) return;
  // Restarts the count before the test for a race. If a check falls into a race, the next one
  // comes a whole interval later, not directly after the race. The interval is counted in frames,
  // so it lasts twice as long at 30 frames per second as at 60.
  framesSinceCheck = 0;
  if (GameEngine::IsInstantiated()) return;  // during a race, a server call could make the picture stutter
  KeepSessionAlive();
  PlayFabAuthService::SilentlyAuthenticate();
  DNotifications::RegisterPushDeviceWithPlayFab();
}

// Makes a small server call if the last successful one was long ago, so that the session doesn't
// lapse while the player is idle.
void Main::KeepSessionAlive() {
  UserData& user = Storage::User();
  const double lastCallTime = ServerSession::TimeOfLastSuccessfulCall;  // negative before the first call
  // If keepAliveAfter were 100 and the last success was at 500 s, a call would be due from 600 s
  // on. Without any successful call so far, nothing is due.
  const bool isIdle = lastCallTime >= 0 && Clock::realTime - lastCallTime >= keepAliveAfter;
  const bool hasSession = user.IsLoggedIn() && user.HasSessionID();
  const Row<DServerCall> call = Data_Common::ServerCalls().sessionKeepAlive();
  if (!isIdle || !hasSession || !call->CanStartCall()) return;

  user.StatsData().PlaytimeChanged();  // the call then also sends the play time
  call->Call(Value::List());
}

// ---- leaving the game for another program, and returning

static void StoreDamageIfRacing() {
  // The current screen is only asked for if the screen manager exists, since focus can also change
  // before that.
  const bool isRacing = UIScreenManager::IsInstantiated() && UIScreenManager::CurrentScreen() == UIScreenType::Game;
  const Row<DGameMode> mode = Storage::User().ProgressData().currentGameMode;
  if (isRacing && mode) mode->SendRaceAppSuspendedCall();
}

// Runs whenever the game loses or regains focus, which can happen several times in a race. On
// return, the rotation is set again because the player may have changed the device's setting in
// the meantime. The two notification services are told in both cases.
void Main::AtFocus(bool hasFocus) {
  if (hasFocus) {
    DeviceConfigurator::ToggleScreenAutoRotation();
    Storage::User().StatsData().OnAppAwake();
  } else {
    Storage::User().StatsData().OnAppSleep();
    StoreDamageIfRacing();
  }
  PushNotificationManager::OnApplicationFocus(hasFocus);
  DNotifications::OnApplicationFocus(hasFocus);
}

// ---- system, browser and support

int Main::GetSDKLevel() { return 29; }  // the level of Android 10

void Main::OpenExternalURL(const std::string& url) {
  if (url.empty()) return;
  // An address that begins with a slash is a page of the game's own website and gets its full
  // address from the server settings. Others are opened as they are.
  const std::string address = url.starts_with('/') ? Storage::ServerSettings().WebPageURL(url) : url;
  // The function keeps its own copy of the address, so it can still name it if it runs after this
  // method has returned.
  Device::OpenLink(address, [address] {
    LogWarning("no browser found to open " + address);
    UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Link_NoBrowser(), {}, {address});
  });
}

void Main::OpenHelpShift(const std::string& article) {
  CustomerSupport::Instance().Open(article, CustomerSupport::LanguageCode(), CustomerSupport::GetCustomIssueFields());
}

static void QuitIfConfirmed(Ref<UIPopupBase> closedPopup) {
  using UI::Popups::MessagePopup;
  // The cast gives null for a popup of another type. Then, or with any answer other than Confirm,
  // the game goes on.
  const Ref<MessagePopup> message = closedPopup.As<MessagePopup>();
  if (message && message->Response() == MessagePopup::MessageResponse::Confirm) Program::Quit();
}

// With the popup, this returns while the game is still running, and QuitIfConfirmed decides when
// the popup closes. Callers can't rely on the game having ended.
void Main::QuitApp(bool showQuitPopup) {
  if (!showQuitPopup) return Program::Quit();
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Droid_QuitApp(), {/*owner=*/Instance().Get(), &QuitIfConfirmed});
}
