#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/Enums.h"
#include "game/data/device/DPurpose.h"

// A level of graphics quality.
class DQuality : public DData {
 public:
  // Features of vehicles, each switched on or off for the player's car, opponents, traffic and so on.
  Row<DPurpose> shadows;  // unused
  Row<DPurpose> highQualityShader;
  Row<DPurpose> lensFlares;
  Row<DPurpose> smoke;
  Row<DPurpose> skidmarks;
  Row<DPurpose> sparks;
  Row<DPurpose> smashWindowsDoors;
  Row<DPurpose> discBrakes;
  eDrawDistance drawDistance = eDrawDistance::Close;
  eExplosionQuality explosionQuality = eExplosionQuality::Low;  // unused
  eLevelQuality levelQuality = eLevelQuality::Low;
  bool lensDirt = false;
  bool environmentShadows = true;
  bool showroomReflections = false;
  bool motionBlur = false;   // unused
  bool depthOfField = true;  // unused
  bool colorGrading = true;  // unused
  float smokeEmissionMultiplier = 1;
  float nitroEmissionMultiplier = 1;  // unused
  float sparksMultiplier = 1;
  float dustEmissionMultiplier = 1;
  float resolutionScale = 1;   // width and height of the drawn picture, relative to the window's
  int engineQualityLevel = 3;  // see engine::DrawingQuality::level
  int masterTextureLimit = 0;  // number of the largest mip levels that every texture omits

  static Row<DQuality> GetQuality(const std::string& id);  // Low if there is no such id
  static Row<DQuality> GetQuality(int index);
  static int GetQualityIndex(Row<DQuality> quality);
  static std::vector<std::string> GetQualityStrings();  // ids, for a selection list

  // ---- not called by the game yet
  static Row<DQuality> GetQualityFromDevice();  // looks the device up in its sheet
};
