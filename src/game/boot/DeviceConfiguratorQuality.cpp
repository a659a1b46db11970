// The quality level: chosen at the first start, applied at every start and when the player changes it.
#include <chrono>
#include <thread>
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/boot/Main.h"
#include "game/boot/QualityChoice.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"

using namespace engine;

static constexpr const char* qualityChosenKey = "QualitySet147";  // stored by earlier versions, too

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

void DeviceConfigurator::ChooseQualityIfMissing() {
  SwitchQualityWithRenderer();
  if (!Storage::Get(qualityChosenKey, false)) CheckCPUPerformance();
  else LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(Storage::Get("QualityScore", 0)));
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
  const int longerSide = std::max(fullWidth, fullHeight);
  const QualityChoice choice = UsesSoftwareRendering()
      ? QualityChoice::ForSoftwareRendering(std::thread::hardware_concurrency(), longerSide)
      : QualityChoice::ForProcessor(score, Main::GetSDKLevel(), longerSide);
  LogWarning("[QUALITY]: " + choice.row->id + " hashes:" + std::to_string(score));
  UserSettingsData::SetQualityLevel(choice.row);
  if (choice.samples) UserSettingsData::SetMSAA(*choice.samples);

  Storage::Set(qualityChosenKey, true);
  Storage::Set("QualityScore", int(score));
  Storage::Set("QualityTotalScore", 0);  // a rating of the whole device, which computers don't have
  cpuLoadTestDone = true;

  // The scores for SHA-256 and SHA-512 are only logged, to compare devices.
  const float sha256Score = MeasureHashRate(&Sha256, /*milliseconds=*/1);
  const float sha512Score = MeasureHashRate(&Sha512, /*milliseconds=*/1);
  LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(score) + "\nSHA256: " + std::to_string(sha256Score) +
      "\nSHA512: " + std::to_string(sha512Score));
}

// ---- applying the quality level

void DeviceConfigurator::ApplyTextureQuality() {
  const Row<DQuality> row = UserSettingsData::Quality();
  engine::Quality().level = row->engineQualityLevel;
  engine::Quality().textureHalvings = row->masterTextureLimit;
}

bool DeviceConfigurator::CommandLineRenderer() { return Display::IsOpen() && Display::HasGpu(); }

// Returns the number of anti-aliasing samples per pixel that fits the quality level.
static int AutomaticSamples(eLevelQuality level) {
  if (level == eLevelQuality::Medium) return 2;
  if (level != eLevelQuality::High || !DeviceConfigurator::CommandLineRenderer()) return 0;
  return engine::Quality().IsSmooth() ? 4 : 2;
}

void DeviceConfigurator::ApplyAntiAliasing(Occasion occasion) {
  const int setting = UserSettingsData::MSAA();
  const bool isAutomatic = setting == UserSettingsData::decidedByDevice || setting == UserSettingsData::automaticAntiAliasing;
  if (!isAutomatic) {
    engine::Quality().samples = setting;
    return;
  }
  const eLevelQuality level = UserSettingsData::Quality()->levelQuality;
  const int samples = AutomaticSamples(level);
  engine::Quality().samples = samples;
  // When the player changes to high quality, the anti-aliasing setting stays automatic until the next start.
  const bool staysAutomatic = occasion == Occasion::QualityChange && level == eLevelQuality::High;
  if (!staysAutomatic) UserSettingsData::SetMSAA(samples);
  LogInfo("Anti-Aliasing MSAA: " + std::to_string(samples));
}

void DeviceConfigurator::SetQualityLevel() {
  ApplyTextureQuality();
  if (!Instance) return;
  Instance->ApplyAntiAliasing(Occasion::QualityChange);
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
