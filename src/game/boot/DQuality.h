#pragma once
#include "game/data/DData.h"
#include "game/data/Enums.h"
#include "game/data/device/DPurpose.h"

// A level of graphics quality. Unused: shadows, explosionQuality, motionBlur, depthOfField, colorGrading, nitroEmissionMultiplier.
class DQuality : public DData {
  // Features of vehicles, each switched on or off for the player's car, opponents, traffic and so on.
 public:
  Row<DPurpose> shadows, highQualityShader, lensFlares, smoke, skidmarks, sparks, smashWindowsDoors, discBrakes;
  eDrawDistance drawDistance = eDrawDistance::Close;
  eExplosionQuality explosionQuality = eExplosionQuality::Low;
  eLevelQuality levelQuality = eLevelQuality::Low;
  bool lensDirt = false, environmentShadows = true, showroomReflections = false, motionBlur = false, depthOfField = true,
       colorGrading = true;
  float smokeEmissionMultiplier = 1, nitroEmissionMultiplier = 1, sparksMultiplier = 1, dustEmissionMultiplier = 1;
  float resolutionScale = 1;   // of the window's width and height
  int engineQualityLevel = 3;  // level of DrawingQuality
  int masterTextureLimit = 0;  // number of the largest mip levels that every texture omits

  static Row<DQuality> GetQuality(const std::string& id);  // Low if there is no such id
  static Row<DQuality> GetQuality(int index);
  static Row<DQuality> GetQualityFromDevice();  // looks the device up in its sheet
  static int GetQualityIndex(Row<DQuality> quality);
  static std::vector<std::string> GetQualityStrings();  // ids, for a selection list
};
