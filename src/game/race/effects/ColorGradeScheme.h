#pragma once
#include "engine/core/Colour.h"
#include "engine/core/Transform.h"
#include "engine/render/Material.h"

// How a place looks at an hour and in a weather: what sun, shade, air and the developed picture are like, and the sky above.
// It stands on a resource "ColorManagement/Schemes/…". Its numbers and colours are global shader values of their own names.
class ColorGradeScheme : public engine::Component {
 public:
  float CarLightmapPower = .5f;
  float GlobalExposure = 0;                        // stops
  float GlobalDiffuse = 1, GlobalAmbience = .25f;  // strength of the sun and of the light from all sides
  engine::Ref<engine::Transform> lightDirection;   // the sun shines along its z axis
  float shadowStrength = .87f;
  engine::Colour AmbientColor{0, 0, 0, 0};
  float AmbientShift = 0;                    // from the shade to the side of the sky
  engine::Colour LowClampColor{0, 0, 0, 0};  // what dark colours turn to, by its alpha
  float lowGradeThreshhold = .5f, globalShadowGradeMultiplier = .6f;
  engine::Colour HighClampColor{0, 0, 0, 0};  // and bright ones
  float highGradeThreshhold = .5f, globalHighlightGradeMultiplier = .33f;
  float lightColorShiftPower = 0;
  engine::Colour lightColorShift{0, 0, 0, 0};  // of the sun
  float shadowColorShiftPower = 0;
  engine::Colour shadowColorShift{0, 0, 0, 0};  // of what the ground throws back
  float FogLumaGate = .6f, FogStart = 75;       // m
  engine::Colour FogColor{0, 0, 0, 0};
  float FogDensity = 0, FogMax = 1, HazeLight = .45f;
  float TextureContrast = 0;
  float PostContrast = .5f, PostSaturation = .5f;       // .5 changes nothing
  engine::Ref<engine::Texture> texCube, puddleTexture;  // for wet roads
  engine::Ref<engine::Material> skyBoxMaterial;
  engine::Colour globalPostColor{0, 0, 0, 0};
  float globalPostColorStrength = 0, globalPostContrast = 0, globalPostLightness = 0;
  engine::Colour carDiffuseMultiplier;
  float carDiffuseBoost = 0;
  engine::Colour carAmbientMultiplier;
  float carAmbientBoost = 0, carReflectionMultiplier = 1;

  void UpdateValues();  // changed fields count from here on
  void UpdateValuesByHalf();
  void ApplySettings();
  void BlendSettings(float p);  // from the global values as they are to its own: 0 to 1, and beyond

 private:
  void Prepare(float factor);
  std::vector<float> floats;  // as last prepared, in the order of the names in the source file
  std::vector<engine::Colour> colours;
};
