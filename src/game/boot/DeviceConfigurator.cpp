#include "game/boot/DeviceConfigurator.h"
#include <chrono>
#include <thread>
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

static constexpr const char* qualityChosenKey = "QualitySet147";  // stored by earlier versions, too

bool DeviceConfigurator::UsesSoftwareRendering() { return Display::CurrentKind() == Display::Kind::Window && !Display::HasGpu(); }

// Graphics card and software rendering each keep their own quality setting. Switches between the settings if a graphics driver has
// broken or been repaired since the last start.
static void SwitchQualityWithRenderer() {
  if (Display::CurrentKind() != Display::Kind::Window) return;
  constexpr const char* key = "DrawnByCard";
  const bool usesGpu = Display::HasGpu();
  const bool usedGpu = Storage::Get(key, usesGpu);  // at the last start
  Storage::Set(key, usesGpu);
  if (usesGpu == usedGpu) return;

  const auto keyFor = [](bool gpu) { return gpu ? "QualityOfCard" : "QualityOfProcessor"; };
  Storage::Set(keyFor(usedGpu), UserSettingsData::Quality()->id);
  const std::string storedQuality = Storage::Get(keyFor(usesGpu), "");
  if (!storedQuality.empty()) UserSettingsData::SetQualityLevel(DQuality::GetQuality(storedQuality));
  Storage::Set(qualityChosenKey, !storedQuality.empty());
}

static bool IsAntiAliasingAutomatic() {
  return UserSettingsData::MSAA() == UserSettingsData::decidedByDevice ||
      UserSettingsData::MSAA() == UserSettingsData::automaticAntiAliasing;
}

void DeviceConfigurator::InstantiateIfRequired() {
  if (!Instance) SceneObject::Create("DeviceConfiguration")->Add<DeviceConfigurator>();
}
std::string DeviceConfigurator::GetDeviceID() { return Device::UniqueId(); }
float DeviceConfigurator::Dpi() {
  if (Screen::Density() <= 0) return 96;  // a usual density of monitors
  return Instance ? Instance->dpi : Screen::Density() / Screen::InterfaceScale();
}

static void ApplyTextureQuality() {
  engine::Quality().level = UserSettingsData::Quality()->engineQualityLevel;
  engine::Quality().textureHalvings = UserSettingsData::Quality()->masterTextureLimit;
}

void DeviceConfigurator::AtCreation() {
  if (Instance) return Destroy();
  Instance = this;
  object->KeepAcrossScenes();
  MeasureScreen();

  SwitchQualityWithRenderer();
  if (!Storage::Get(qualityChosenKey, false)) CheckCPUPerformance();
  else LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(Storage::Get("QualityScore", 0)));
  ChooseTargetSize();
  StartRoutine(SetResolution());
  SetDPIBasedOnOrientation();

  ApplyTextureQuality();
  ApplyAntiAliasing(/*storeHigh=*/true);
  defaultFrameRate = UserSettingsData::ProMotion120FPS() == 1 ? 120 : 60;
  constexpr float minShadowDistance = 87;  // m
  ShadowDistance = std::max(minShadowDistance, engine::Quality().shadowDistance);
  GameStateChange(GameState::MENU, {.force = true});
}

void DeviceConfigurator::MeasureScreen() {
  originalWidth = Screen::Width();
  originalHeight = Screen::Height();
  initialPixels = float(originalWidth) * float(originalHeight);
  originalScreenOrientation = Screen::Orientation();
  LogInfo("Initial Screen DPI: [" + std::to_string(Screen::Density()) + "] OriginalScreenOrientation:[" +
      std::string(EnumNames<ScreenOrientation>::Of(originalScreenOrientation)) + "] W:[" + std::to_string(originalWidth) + "] H:[" +
      std::to_string(originalHeight) + "]");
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
  return float(best) * 1000 / 60;  // from digests per ms to digests per 1/60 s
}

void DeviceConfigurator::CheckCPUPerformance() {
  const float score = MeasureHashRate(&Sha1, /*milliseconds=*/5);
  // These two scores are only logged, to compare devices.
  const float sha256Score = MeasureHashRate(&Sha256, /*milliseconds=*/1);
  const float sha512Score = MeasureHashRate(&Sha512, /*milliseconds=*/1);
  const Choice choice = UsesSoftwareRendering()
      ? QualityForSoftwareRendering(originalWidth, originalHeight, std::thread::hardware_concurrency())
      : QualityFor(score, Main::GetSDKLevel(), originalWidth, originalHeight);
  LogInfo("[QUALITY]: " + choice.row->id + " hashes:" + std::to_string(score));
  UserSettingsData::SetQualityLevel(choice.row);
  if (choice.samples) UserSettingsData::SetMSAA(*choice.samples);
  Storage::Set(qualityChosenKey, true);
  Storage::Set("QualityScore", int(score));
  Storage::Set("QualityTotalScore", 0);  // a rating of the whole device, which computers don't have
  cpuLoadTestDone = true;
  LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(score) + "\nSHA256: " + std::to_string(sha256Score) +
      "\nSHA512: " + std::to_string(sha512Score));
}

// Chooses the quality by the speed of the processor (digests in 1/60 s), assuming that the graphics card is similarly fast. The
// limits divide phones into classes; computers exceed the first.
DeviceConfigurator::Choice DeviceConfigurator::QualityFor(float score, int systemLevel, int width, int height) {
  auto& rows = Data_Common::Quality();
  constexpr int android7 = 24;  // its API level
  const bool canUseFullResolution = systemLevel >= android7 && std::max(width, height) <= 1920;
  if (score > 3480) return {rows.High()};
  if (score > 1740) return canUseFullResolution ? Choice{rows.High()} : Choice{rows.High_75p(), 2};
  if (score > 741) return canUseFullResolution ? Choice{rows.Medium()} : Choice{rows.Medium_75p(), 0};
  if (score > 639) return {rows.Medium_75p(), 2};
  if (score > 258) return {rows.Low(), 0};
  return {rows.Low_75p(), 0};
}

// Returns the quality for software rendering. All cores draw, and only fewer pixels make it faster. At three quarters of the width
// and height, eight cores reach 60 frames per second, but four cores only 53. So computers with fewer than six cores draw half the
// width and height, at which the road is still readable.
DeviceConfigurator::Choice DeviceConfigurator::QualityForSoftwareRendering(int width, int height, unsigned cores) {
  auto& rows = Data_Common::Quality();
  return {std::max(width, height) > 1280 || cores < 6 ? rows.Low_50p() : rows.Low_75p(), 0};
}

// ---- quality

bool DeviceConfigurator::CommandLineRenderer() { return Display::IsOpen() && Display::HasGpu(); }

// Sets the number of anti-aliasing samples. An automatic choice is stored, so that it stays the same. The exception is the choice
// for high quality without storeHigh: it isn't stored, and the next start makes it again.
void DeviceConfigurator::ApplyAntiAliasing(bool storeHigh) {
  if (!IsAntiAliasingAutomatic()) {
    engine::Quality().samples = UserSettingsData::MSAA();
    return;
  }
  const eLevelQuality level = UserSettingsData::Quality()->levelQuality;
  int samples = level == eLevelQuality::Medium ? 2 : 0;
  const bool isAntiAliasingCheap = CommandLineRenderer();
  if (level == eLevelQuality::High && isAntiAliasingCheap) samples = engine::Quality().level >= 3 ? 4 : 2;
  engine::Quality().samples = samples;
  if (storeHigh || level != eLevelQuality::High) UserSettingsData::SetMSAA(samples);
  LogInfo("Anti-Aliasing MSAA: " + std::to_string(samples));
}

void DeviceConfigurator::ChooseBatterySavingMenu() {
  const Row<DQuality> row = UserSettingsData::Quality();
  const int setting = UserSettingsData::BatterySavingMenus();
  constexpr int minLevelForFastMenus = 2;
  const bool isSlowDevice = row->levelQuality != eLevelQuality::High || row->engineQualityLevel < minLevelForFastMenus;
  AllowBatterySavingMenu = setting == UserSettingsData::decidedByDevice ? isSlowDevice : setting == 1;
  UserSettingsData::SetBatterySavingMode(AllowBatterySavingMenu);
  LogInfo(AllowBatterySavingMenu ? "Device Menu 30 FPS Activated" : "Device Menu Normal FPS");
}

void DeviceConfigurator::SetQualityLevel() {
  ApplyTextureQuality();
  if (!Instance) return;
  Instance->ApplyAntiAliasing(/*storeHigh=*/false);
  if (Instance->determinedResolution) Instance->ApplyResolution();
  Instance->GameStateChange(Instance->currentGameState, {.force = true});
}

int DeviceConfigurator::GetDrawDistance() const {
  switch (UserSettingsData::Quality()->drawDistance) {
    case eDrawDistance::Close: return 440;
    case eDrawDistance::Medium: return 660;
    default: return 1430;
  }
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
