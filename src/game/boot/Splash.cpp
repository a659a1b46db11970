#include "game/boot/Splash.h"
#include "core/PersistAcrossScenes.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Scenes.h"
#include "engine/input/Input.h"
#include "engine/interface/Template.h"
#include "engine/storage/Resources.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/ServerSyncTimersManager.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/RaceLoader.h"
#include "game/services/AdsManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(Splash);
SCENE(Splash) { Templates::Make("ui/Splash", scene); }

Static<Splash::SplashState> Splash::CurrentState{SplashState::SPLASH_AWAKE};

void Splash::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(legalText);
  FIELD(splashLogo);
  FIELD(splashBackground);
  FIELD(titleLogo);
  FIELD(progressContainer);
  FIELD(progressBar);
  FIELD(playYourWayContainer);
  FIELD(canvasGroup);
  FIELD(gotItButton);
}

void Splash::OnAwake() {
  DeviceConfigurator::InstantiateIfRequired();
  CurrentState = SplashState::SPLASH_AWAKE;
  UIScreenManager::cover.isVisible = true;
  playYourWayContainer->object->SetActive(false);
}

void Splash::OnDestroyed() {
  StopRoutines();
  UIScreenManager::cover = UIScreenManager::Cover();
  Assets::UnloadResourcesTexture(titleLogo);
  Resources::UnloadUnused();
}

template <class Manager> static void CreatePersistent() {
  const auto manager = Manager::InstantiateIfRequired();
  SceneObject& holder = *manager->object;
  holder.Add<PersistAcrossScenes>();
}
void Splash::InitializePersistentSingletons() {
  CreatePersistent<ServerSyncTimersManager>();
  CreatePersistent<AdsManager>();
  CreatePersistent<CountdownTimersManager>();
  CreatePersistent<KovraEngine::Vehicles::VehicleBuilder>();
  CreatePersistent<RaceLoader>();
  CreatePersistent<KovraEngine::RaceCinematics>();
  CreatePersistent<ColorGradeManager>();
}

// ---- stages. These routines run at the same time:
//   SetupSplash    shows the logo and the texts
//   LoadGame       loads the game and moves the loading bar; started by SetupSplash
//   UnloadSplash   closes the splash once SetupSplash has shown all texts; started when the first screen is ready

Routine Splash::SetupSplash() {
  QuonLog::Log("Waiting on resolution being set.");
  const Ref<DeviceConfigurator> device = DeviceConfigurator::Instance;
  while (!device->IsSettled()) co_await NextFrame();

  CurrentState = SplashState::SPLASH_LOGO;
  SplashCanvas()->SetEnabled(true);
  splashLogo->SetActive(true);
  splashBackground->SetActive(true);
  progressContainer->object->SetActive(false);
  InitializePersistentSingletons();
  StartRoutine(LoadLogoResource());
  SetLegalText(*UICopy::General_Legal_Splash());
  StartRoutine(LoadGame());
  co_await Seconds(minimumTimeSplashLogo);

  CurrentState = SplashState::SPLASH_LEGAL;
  splashLogo->SetActive(false);
  splashBackground->SetActive(false);
  progressContainer->object->SetActive(true);
  SetLegalText(*UICopy::General_Legal_Loading());
  legalText->SetColor({1, 1, 1, .6f});
  if (!Storage::User().TutorialData().HasAknowledgedLandscape()) co_await ShowOrientationNotice();
  playYourWayContainer->object->SetActive(false);
  DeviceConfigurator::ToggleScreenAutoRotation();    // the player now knows that both orientations are possible
  co_await Seconds(waitingTimeBeforeLegalVehicles);  // shows the general legal text

  CurrentState = SplashState::SPLASH_IMAGE;
  SetLegalText(*UICopy::General_Legal_Vehicles());
  co_await Seconds(waitingTimeBeforeImageShown);  // shows the legal text about vehicles
  timeWhenLoadImageShown = Clock::realTime;
}

// Tells each player once that the game can be played in landscape and in portrait.
Routine Splash::ShowOrientationNotice() {
  gotItButton->onClick.Add<&Splash::AllowLoad>(this);
  co_await Seconds(1);
  playYourWayContainer->object->SetActive(true);
  while (!Storage::User().TutorialData().HasAknowledgedLandscape()) {
    if (Input::IsPressed(Key::Return)) AllowLoad();
    co_await EndOfFrame();
  }
}
void Splash::AllowLoad() { Storage::User().TutorialData().AknowledgeLandscape(); }

Routine Splash::LoadLogoResource() {
  co_await EndOfFrame();
  const std::string name = "logo_" + std::string(EnumNames<DCopy::eLanguage>::Of(DCopy::Language()));
  const auto request = Resources::LoadAsync<Texture>(ResourceDirectory::uiLocalisedLogos + name);
  co_await request;
  if (request->Result()) titleLogo->SetTexture(request->Result());
  else LogError("Could not find logo asset: " + (ResourceDirectory::uiLocalisedLogos + name));
}

// Latin letters within Chinese, Japanese and Korean texts are upper case, so that they are as high as the characters around them.
void Splash::SetLegalText(const DCopy& copy) {
  legalText->SetLetters(DCopy::IsLanguageCJK() || DCopy::IsSystemLanguageCJK() ? eLetters::Upper : eLetters::AsWritten);
  legalText->SetText(copy.copy());
}

// ---- loading the game

// Activates the game's scene, so that its new objects aren't destroyed together with the splash screen.
static Routine ActivateGame(std::shared_ptr<const SceneLoad> load) {
  co_await load;
  Scenes::SetActive("Main");
}

Routine Splash::LoadGame() {
  constexpr float allObjectsExist = .9f;  // progress of a scene whose objects haven't begun their first frame yet
  UpdateProgress(0, 0);
  if (Ref<Kovra::DeviceScreen> deviceScreen = object->Get<Kovra::DeviceScreen>())
    deviceScreen->Destroy();  // the game's scene has its own DeviceScreen
  const auto load = Scenes::Load("Main", Scenes::Additive);
  StartRoutine(ActivateGame(load));
  // The legal texts are shown to their end even if the game is loaded sooner.
  while (load->Progress() < allObjectsExist || !MinimumTimeMet()) {
    if (!splashLogo->IsSwitchedOn()) UpdateProgress(load->Progress(), .2f);
    co_await NextFrame();
  }
  const float timeLeft = minimumTimeSplashLoad - float(Clock::realTime - *timeWhenLoadImageShown);
  if (timeLeft > 0) UpdateProgress(1, timeLeft);
}

void Splash::UpdateProgress(float ratio, float tweenDuration) {
  const float width = SplashCanvas()->rect.Width() * ratio;
  if (tweenDuration <= 0) return progressBar->SetWidth(width);
  Kill(tween);
  tween = Tween::Size(progressBar, {width, progressBar->SizeDelta().y}, tweenDuration)->SetEase(Ease::Linear);
}

// ---- closing

void Splash::MarkAsReadyToClose() {
  if (IsInstantiated()) UIScreenManager::cover.lift = &Splash::CloseSplashScreen;
}

Routine Splash::CloseSplashScreen() {
  _Instance()->StartRoutine(_Instance()->UnloadSplash());
  if (!MinimumTimeMet()) QuonLog::Log("Screen manager is waiting for splash screen to close");
  while (IsInstantiated() && !MinimumTimeMet()) co_await NextFrame();
}

Routine Splash::UnloadSplash() {
  CurrentState = SplashState::SPLASH_UNLOADING;
  while (!MinimumTimeMet()) co_await NextFrame();
  if (tween) tween->Complete();
  constexpr float fullBarTime = .25f;  // s; lets the player see that the loading bar is full
  co_await Seconds(fullBarTime);
  OnSplashComplete();
  QuonLog::Log("Closing Splash Screen", QuonLog::Importance::Development);
  Kill(tween);
  SetSplashDrawOrder(/*inFront=*/false);
  CurrentState = SplashState::SPLASH_ENDED;
  Scenes::Unload("Splash");
}

Ref<Canvas> Splash::SplashCanvas() const { return CanvasOf(*canvasGroup->object->Parent()); }
void Splash::SetSplashDrawOrder(bool inFront) {
  constexpr int inFrontOfAll = 999;
  SplashCanvas()->SetOrder(inFront ? inFrontOfAll : -inFrontOfAll);
}

// Draws the splash behind popups.
void Splash::AfterFrame() {
  const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
  if (CurrentState != SplashState::SPLASH_ENDED) SetSplashDrawOrder(!popups || popups->ActivePopups().empty());
}
