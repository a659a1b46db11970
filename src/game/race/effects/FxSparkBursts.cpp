#include "game/race/effects/FxSparkBursts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"

REGISTER(FxCrashingSpark);
REGISTER(FxLandingSpark);

// ---- bursts

void FxSparkBursts::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(_sparks);
}
void FxSparkBursts::AtFirstFrame() { quality = UserSettingsData::Quality()->sparksMultiplier; }
FxSparkBursts::Bursts FxSparkBursts::GetBursts(float amplitude) const {
  Bursts bursts = FullQualityBursts();
  for (auto& burst : bursts)
    for (uint16_t* count : {&burst.minCount, &burst.maxCount}) {
      const int countAtQuality = int(float(*count) * quality);
      *count = uint16_t(float(countAtQuality) * amplitude);
    }
  return bursts;
}

// In each burst: s after the start, and the smallest and largest number of sparks.
const FxSparkBursts::Bursts& FxCrashingSpark::FullQualityBursts() const {
  static const Bursts bursts{{0, 240, 270}, {.02f, 170, 190}, {.08f, 120, 140}};
  return bursts;
}
void FxCrashingSpark::Emit() {
  if (!_sparks) return;
  _sparks->settings.bursts = GetBursts(1);
  _sparks->Play();
}

const FxSparkBursts::Bursts& FxLandingSpark::FullQualityBursts() const {
  static const Bursts bursts{{0, 250, 300}, {.9f, 150, 180}, {.14f, 80, 95}, {.2f, 30, 50}};
  return bursts;
}
void FxLandingSpark::Declare(engine::Declaration& d) {
  FxSparkBursts::Declare(d);
  FIELD(_sideSparks);
  FIELD(defaultAmplitude);
}
void FxLandingSpark::Emit(float amplitude) {
  if (!_sparks || !_sideSparks || _sparks->IsPlaying()) return;
  _sparks->settings.bursts = GetBursts(amplitude);
  _sparks->Play();
  _sideSparks->Play();
}
