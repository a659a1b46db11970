#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/Enums.h"
#include "game/data/device/DPurpose.h"

// A level of graphics quality.
class DQuality : public DData {
 public:
  // Features of vehicles. Each is switched on or off for the player's car, opponents, traffic and so on, see DPurpose.
  Row<DPurpose> highQualityShader;
  Row<DPurpose> lensFlares;
  Row<DPurpose> smoke;
  Row<DPurpose> skidmarks;
  Row<DPurpose> sparks;
  Row<DPurpose> smashWindowsDoors;
  Row<DPurpose> discBrakes;

  eDrawDistance drawDistance = eDrawDistance::Close;
  eLevelQuality levelQuality = eLevelQuality::Low;  // decides about details of the track, the weather and anti-aliasing
  bool lensDirt = false;
  bool environmentShadows = true;
  bool showroomReflections = false;
  float smokeEmissionMultiplier = 1;
  float sparksMultiplier = 1;
  float dustEmissionMultiplier = 1;
  float resolutionScale = 1;   // width and height of the drawn picture, relative to the window's
  int engineQualityLevel = 3;  // see engine::DrawingQuality::level
  int masterTextureLimit = 0;  // number of the largest mip levels that every texture omits

  static Row<DQuality> GetQuality(const std::string& id);  // Low if there is no such id
  static Row<DQuality> GetQuality(int index);              // Low if there is no such index
  static int GetQualityIndex(Row<DQuality> quality);       // 0 if the sheet doesn't have this row
  static std::vector<std::string> GetQualityStrings();     // ids, for a selection list

  // ---- not called by the game yet
  static Row<DQuality> GetQualityFromDevice();  // looks the device up in its sheet

  // ---- columns of the sheet that the game doesn't use
  Row<DPurpose> shadows;
  eExplosionQuality explosionQuality = eExplosionQuality::Low;
  bool motionBlur = false;
  bool depthOfField = true;
  bool colorGrading = true;
  float nitroEmissionMultiplier = 1;
};
