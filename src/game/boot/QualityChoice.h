#pragma once
#include <optional>
#include "game/boot/DQuality.h"

// The quality level that DeviceConfigurator chooses at the first start. The player can change it later.
struct QualityChoice {
  Row<DQuality> row;
  std::optional<int> samples = {};  // per pixel, for anti-aliasing; none: DeviceConfigurator chooses them by the row

  // Chooses by the speed of the processor, assuming that the graphics card is similarly fast.
  //   score        SHA-1 digests that the processor calculates in 1/60 s
  //   systemLevel  API level of Android, see Main::GetSDKLevel
  //   longerSide   pixels of the screen or window
  static QualityChoice ForProcessor(float score, int systemLevel, int longerSide);
  // Chooses for computers without a working graphics card. cores: number of the processor's cores, which all draw
  static QualityChoice ForSoftwareRendering(unsigned cores, int longerSide);
};
