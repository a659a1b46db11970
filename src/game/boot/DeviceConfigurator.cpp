#include "game/boot/DeviceConfigurator.h"
#include <chrono>
#include <thread>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Program.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/device/Device.h"
#include "engine/net/Ciphers.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/window/Window.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/Quality.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"

using namespace engine;

Static<Ref<DeviceConfigurator>> DeviceConfigurator::Instance;
Static<bool> DeviceConfigurator::AllowBatterySavingMenu{false};

static constexpr int automatic = 3;  // stored value of settings that leave the choice to the game
static constexpr const char* qualityChosenKey = "QualitySet147";
// True if the processor draws the window. Pictures for files aren't affected, and always have the full resolution.
static bool UsesSoftwareRendering() { return Display::CurrentKind() == Display::Kind::Window && !Display::HasGpu(); }
// Since the last start, a graphics driver may have broken or been repaired. Graphics card and software rendering each keep their
// own quality setting.
static void SwitchQualityWithRenderer() {
  if (Display::CurrentKind() != Display::Kind::Window) return;
  constexpr const char* key = "DrawnByCard";
  const bool usesGpu = Display::HasGpu(), usedGpu = Storage::Get(key, usesGpu);
  Storage::Set(key, usesGpu);
  if (usesGpu == usedGpu) return;
  const auto keyFor = [](bool gpu) { return gpu ? "QualityOfCard" : "QualityOfProcessor"; };
  Storage::Set(keyFor(usedGpu), UserSettingsData::Quality()->id);
  const std::string storedQuality = Storage::Get(keyFor(usesGpu), "");
  if (!storedQuality.empty()) UserSettingsData::SetQualityLevel(DQuality::GetQuality(storedQuality));
  Storage::Set(qualityChosenKey, !storedQuality.empty());
}
static bool IsAntiAliasingAutomatic() {
  return UserSettingsData::MSAA() == automatic || UserSettingsData::MSAA() == UserSettingsData::automaticAntiAliasing;
}

void DeviceConfigurator::InstantiateIfRequired() {
  if (!Instance) SceneObject::Create("DeviceConfiguration")->Add<DeviceConfigurator>();
}
std::string DeviceConfigurator::GetDeviceID() { return Device::UniqueId(); }
float DeviceConfigurator::Dpi() {
  if (Screen::Density() <= 0) return 96;  // a usual density of monitors
  return Instance ? Instance->dpi : Screen::Density() / Screen::InterfaceScale();
}

void DeviceConfigurator::AtCreation() {
  if (Instance) return Destroy();
  Instance = this;
  object->KeepAcrossScenes();
  originalWidth = Screen::Width();
  originalHeight = Screen::Height();
  initialPixels = float(originalWidth) * float(originalHeight);
  originalScreenOrientation = Screen::Orientation();
  LogInfo("Initial Screen DPI: [" + std::to_string(Screen::Density()) + "] OriginalScreenOrientation:[" +
      std::string(EnumNames<ScreenOrientation>::Of(originalScreenOrientation)) + "] W:[" + std::to_string(originalWidth) + "] H:[" +
      std::to_string(originalHeight) + "]");
  SwitchQualityWithRenderer();
  if (!Storage::Get(qualityChosenKey, false)) CheckCPUPerformance();
  else LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(Storage::Get("QualityScore", 0)));
  ChooseTargetSize();
  StartRoutine(SetResolution());
  SetDPIBasedOnOrientation();
  isReady = true;

  Quality().level = UserSettingsData::Quality()->engineQualityLevel;
  Quality().textureHalvings = UserSettingsData::Quality()->masterTextureLimit;
  ApplyAntiAliasing(/*storeHigh=*/true);
  defaultFrameRate = UserSettingsData::ProMotion120FPS() == 1 ? 120 : 60;
  ShadowDistance = std::max(87.f, Quality().shadowDistance);
  GameStateChange(GameState::MENU, {.force = true});
}

// ---- processor speed, measured once per installation and renderer

// Returns the number of digests in 1/60 s. Measures only a few milliseconds, since the player is waiting, and takes the best of
// them, since other programs may use the processor, too.
static float MeasureHashRate(Bytes (*digest)(std::string_view), int milliseconds) {
  using namespace std::chrono;
  RandomGenerator generator;  // not the game's generator, as the number of calls varies
  int best = 0;
  for (int run = 0; run < milliseconds; ++run) {
    int count = 0;
    const auto end = steady_clock::now() + std::chrono::milliseconds(1);
    while (steady_clock::now() < end) {
      digest(std::to_string(generator.Value()));
      ++count;
    }
    best = std::max(best, count);
  }
  return float(best) * 1000 / 60;
}

void DeviceConfigurator::CheckCPUPerformance() {
  // Only the first score decides; the others are logged.
  const float score = MeasureHashRate(&Sha1, 5), sha256Score = MeasureHashRate(&Sha256, 1),
              sha512Score = MeasureHashRate(&Sha512, 1);
  const Choice choice = UsesSoftwareRendering()
      ? QualityForSoftwareRendering(originalWidth, originalHeight, std::thread::hardware_concurrency())
      : QualityFor(score, Main::GetSDKLevel(), originalWidth, originalHeight);
  LogWarning("[QUALITY]: " + choice.row->id + " hashes:" + std::to_string(score));
  UserSettingsData::SetQualityLevel(choice.row);
  if (choice.samples >= 0) UserSettingsData::SetMSAA(choice.samples);
  Storage::Set(qualityChosenKey, true);
  Storage::Set("QualityScore", int(score));
  Storage::Set("QualityTotalScore", 0);
  cpuLoadTestDone = true;
  LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(score) + "\nSHA256: " + std::to_string(sha256Score) +
      "\nSHA512: " + std::to_string(sha512Score));
}

DeviceConfigurator::Choice DeviceConfigurator::QualityFor(float score, int systemLevel, int width, int height) {
  auto& rows = Data_Common::Quality();
  const bool canUseFullResolution = systemLevel >= 24 && std::max(width, height) <= 1920;
  if (score > 3480) return {rows.High()};
  if (score > 1740) return canUseFullResolution ? Choice{rows.High()} : Choice{rows.High_75p(), 2};
  if (score > 741) return canUseFullResolution ? Choice{rows.Medium()} : Choice{rows.Medium_75p(), 0};
  if (score > 639) return {rows.Medium_75p(), 2};
  if (score > 258) return {rows.Low(), 0};
  return {rows.Low_75p(), 0};
}

// In software rendering only fewer pixels help, as few as leave the road readable. All cores draw: eight reach 60 frames per second
// at three quarters of the size, four reach 53.
DeviceConfigurator::Choice DeviceConfigurator::QualityForSoftwareRendering(int width, int height, unsigned cores) {
  auto& rows = Data_Common::Quality();
  return {std::max(width, height) > 1280 || cores < 6 ? rows.Low_50p() : rows.Low_75p(), 0};
}

// ---- resolution

void DeviceConfigurator::ChooseTargetSize() {
  const float scale = UserSettingsData::Quality()->resolutionScale;
  targetWidth = int(scale * float(originalWidth));
  targetHeight = int(scale * float(originalHeight));
}

Routine DeviceConfigurator::SetResolution() {
  while (!isReady) co_await NextFrame();
  // The screen may take some frames to change its resolution.
  while ((Screen::Width() != targetWidth || Screen::Height() != targetHeight) && Screen::Width() == originalWidth &&
      Screen::Height() == originalHeight) {
    Screen::SetResolution(targetWidth, targetHeight);
    co_await NextFrame();
  }
  SetDPIBasedOnOrientation();
  LogInfo("Screen Dimensions Post Scaling [" + std::to_string(Screen::Width()) + " : " + std::to_string(Screen::Height()) + "]");
  determinedResolution = true;
  const bool isHandheld = Display::CurrentKind() != Display::Kind::Window;  // a window has the shape that the player gives it
  if (!isHandheld || Storage::User().TutorialData().HasAknowledgedLandscape()) co_return;
  using O = ScreenOrientation;
  // Landscape only, until the player knows that the game also works in portrait.
  Screen::AllowedRotations() = {false, false, true, true};
  const O orientation = Screen::Orientation();
  if (orientation == O::Portrait || orientation == O::PortraitUpsideDown)
    Screen::SetOrientation(Random::Value() < .471f ? O::LandscapeLeft : O::LandscapeRight);  // either of them, at random
}

// Adapts the resolution to the window once the player has stopped resizing it, so that the picture isn't stretched. In software
// rendering, a larger window has no more pixels than the first one.
void DeviceConfigurator::AdaptToWindowSize() {
  Vector2 size = Screen::DeviceSize();
  windowUnchangedTime = size == previousWindowSize ? windowUnchangedTime + Clock::realDelta : 0;
  previousWindowSize = size;
  if (Screen::IsPortrait() != (size.y > size.x)) std::swap(size.x, size.y);  // the player has locked the orientation
  if (!determinedResolution || windowUnchangedTime < .2f || size == Vector2(originalWidth, originalHeight)) return;
  originalWidth = int(size.x);
  originalHeight = int(size.y);
  originalScreenOrientation = Screen::Orientation();
  ApplyResolution();
}

void DeviceConfigurator::ApplyResolution() {
  const Vector2 size(originalWidth, originalHeight);
  const float chosenScale = UserSettingsData::Quality()->resolutionScale;
  float maxScale = chosenScale, maxPixels = pixelLimit.MaxPixels();
  if (UsesSoftwareRendering()) {
    maxScale = 1;
    maxPixels = chosenScale * chosenScale * initialPixels;
  }
  const float scale = std::min(maxScale, std::sqrt(maxPixels / (size.x * size.y)));
  Screen::SetResolution(int(scale * size.x), int(scale * size.y));
  dpi = Screen::Density() * scale;
}

void DeviceConfigurator::LimitGpuLoad() {
  const Display::Counts& last = Display::LastCounts();
  if (!determinedResolution || last.gpuMilliseconds <= 0) return;
  const float frameTime = 1000 * float(Window::FrameTime(std::clamp(targetFrameRate, 30, 60), Window::RefreshRate()));
  const bool isCpuBound = last.gpuMilliseconds < last.drawMilliseconds * 1.5f;  // fewer pixels don't help then
  if (pixelLimit.AddFrame(isCpuBound ? 0 : last.gpuMilliseconds, frameTime, float(Screen::Width()) * float(Screen::Height())))
    ApplyResolution();
}

static void AllowRotation(bool allowed) { Screen::AllowedRotations() = {allowed, allowed, allowed, allowed}; }
void DeviceConfigurator::ToggleScreenAutoRotation() {
  if (!UserTutorialData::HasAknowledgedLandscape()) return;
  AllowRotation(Screen::DeviceRotates());
  Screen::SetOrientation(UserSettingsData::SavedScreenOrientation());
}
void DeviceConfigurator::ToggleScreenOrientationLock(bool lockRotation) {
  if (!Screen::DeviceRotates()) return;
  AllowRotation(!lockRotation);
  Screen::SetOrientation(UserSettingsData::SavedScreenOrientation());
}

void DeviceConfigurator::SetDPIBasedOnOrientation() {
  using O = ScreenOrientation;
  const O orientation = originalScreenOrientation;
  const float widthRatio = float(Screen::Width()) / float(std::max(originalWidth, 1));
  const float heightRatio = float(Screen::Height()) / float(std::max(originalHeight, 1));
  const bool isPortrait = orientation == O::Portrait || orientation == O::PortraitUpsideDown ||
      (orientation != O::LandscapeLeft && orientation != O::LandscapeRight && Screen::IsPortrait());
  dpi = Screen::Density() * (isPortrait ? widthRatio : heightRatio);
}

// ---- quality

bool DeviceConfigurator::CommandLineRenderer() { return Display::IsOpen() && Display::HasGpu(); }

// Sets the number of anti-aliasing samples. If the player leaves it to the game, the choice is stored, too; at high quality only
// with storeHigh.
void DeviceConfigurator::ApplyAntiAliasing(bool storeHigh) {
  if (!IsAntiAliasingAutomatic()) {
    Quality().samples = UserSettingsData::MSAA();
    return;
  }
  const eLevelQuality level = UserSettingsData::Quality()->levelQuality;
  int samples = level == eLevelQuality::Medium ? 2 : 0;
  if (level == eLevelQuality::High && CommandLineRenderer() && Main::GetSDKLevel() > 22) samples = Quality().level >= 3 ? 4 : 2;
  Quality().samples = samples;
  if (storeHigh || level != eLevelQuality::High) UserSettingsData::SetMSAA(samples);
  LogInfo("Anti-Aliasing MSAA: " + std::to_string(samples));
}

void DeviceConfigurator::ChooseBatterySavingMenu() {
  const Row<DQuality> row = UserSettingsData::Quality();
  const int setting = UserSettingsData::BatterySavingMenus();
  AllowBatterySavingMenu =
      setting == automatic ? row->levelQuality != eLevelQuality::High || row->engineQualityLevel < 2 : setting == 1;
  UserSettingsData::SetBatterySavingMode(AllowBatterySavingMenu);
  LogInfo(AllowBatterySavingMenu ? "Device Menu 30 FPS Activated" : "Device Menu Normal FPS");
}

void DeviceConfigurator::SetQualityLevel() {
  Quality().level = UserSettingsData::Quality()->engineQualityLevel;
  Quality().textureHalvings = UserSettingsData::Quality()->masterTextureLimit;
  if (Instance) {
    Instance->ApplyAntiAliasing(/*storeHigh=*/false);
    if (Instance->determinedResolution) Instance->ApplyResolution();
    Instance->GameStateChange(Instance->currentGameState, {.force = true});
  }
}

int DeviceConfigurator::GetDrawDistance() const {
  static constexpr int distances[] = {440, 660, 1430};  // close, medium, far
  return distances[int(UserSettingsData::Quality()->drawDistance)];
}

// ---- frame rates

void DeviceConfigurator::GameStateChange(GameState gameState, GameStateOptions options) {
  if (options.force) ChooseBatterySavingMenu();  // the player may have changed the setting
  if (options.force || gameState != currentGameState)
    SetTargetFrameRate(gameState == GameState::MENU && AllowBatterySavingMenu ? menuFrameRate : defaultFrameRate);
  const GameState previousState = std::exchange(currentGameState, gameState);
  const bool isRaceOver = previousState == GameState::GAME_PLAY && gameState == GameState::MENU;
  if (isRaceOver && pixelLimit.EndRace()) ApplyResolution();
}
void DeviceConfigurator::SetTargetFrameRate(int rate) {
  targetFrameRate = rate;
  Program::frameRate = rate;
}
void DeviceConfigurator::SetVSyncCount(int count) { Window::SetSwapInterval(count); }

// ---- objects that need a minimum quality

namespace Kovra {

REGISTER(QualityEnabled);

void QualityEnabled::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_MinQuality);
}
void QualityEnabled::AtCreation() { UserSettingsData::OnQualityChanged.Add<&QualityEnabled::UpdateForQuality>(this); }
void QualityEnabled::AtDestruction() { UserSettingsData::OnQualityChanged.Remove<&QualityEnabled::UpdateForQuality>(this); }
void QualityEnabled::SetActiveFromQualityImmediately() { UpdateForQuality(UserSettingsData::Quality()); }

void QualityEnabled::UpdateForQuality(Row<DQuality> row) {
  if (!row || m_MinQuality == Quality::All) return object->SetActive(true);
  Quality family = Quality::All;  // the developers' own row belongs to no family
  for (auto& [name, value] : EnumNames<Quality>::All())
    if (row->id.starts_with(name)) family = Quality(value);
  object->SetActive(family >= m_MinQuality);
}

}  // namespace Kovra
