#include "game/race/effects/FxSparkBursts.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"

REGISTER(FxCrashingSpark);
REGISTER(FxLandingSpark);

void FxSparkBursts::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(_sparks);
}
void FxSparkBursts::AtFirstFrame() { quality = UserSettingsData::Quality()->sparksMultiplier; }

// Adapts the numbers of sparks to the quality setting, and then to the amplitude. Each step rounds down.
FxSparkBursts::Bursts FxSparkBursts::GetBursts(Bursts atFullQuality, float amplitude) const {
  for (auto& burst : atFullQuality)
    for (uint16_t* count : {&burst.minCount, &burst.maxCount}) {
      const int countAtQuality = int(float(*count) * quality);
      *count = uint16_t(float(countAtQuality) * amplitude);
    }
  return atFullQuality;
}

void FxCrashingSpark::Emit() {
  if (!_sparks) return;
  // For each burst: s after the start, and the smallest and largest number of sparks.
  _sparks->settings.bursts = GetBursts({{0, 240, 270}, {.02f, 170, 190}, {.08f, 120, 140}}, /*amplitude=*/1);
  _sparks->Play();
}

void FxLandingSpark::Declare(engine::Declaration& d) {
  FxSparkBursts::Declare(d);
  FIELD(_sideSparks);
  FIELD(defaultAmplitude);
}
void FxLandingSpark::Emit(float amplitude) {
  if (!_sparks || !_sideSparks || _sparks->IsPlaying()) return;
  // The last burst starts after the other sparks have burnt out. It looks like a second contact with the road. Each burst: start
  // in s, smallest and largest number of sparks.
  _sparks->settings.bursts = GetBursts({{0, 250, 300}, {.14f, 80, 95}, {.2f, 30, 50}, {.9f, 150, 180}}, amplitude);
  _sparks->Play();
  _sideSparks->Play();
}
