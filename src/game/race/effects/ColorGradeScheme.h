#pragma once
#include <utility>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Transform.h"
#include "engine/render/Material.h"

// The look of a place at a time of day and in a certain weather: sun, shadows, atmosphere, colour grading and sky. Each scheme is a
// resource, "ColorManagement/Schemes/…". Its numbers and colours become global shader values; the source file lists their names.
// Names such as lowGradeThreshhold stay misspelt, since the shaders use them, too.
class ColorGradeScheme : public engine::Component {
 public:
  float CarLightmapPower = .5f;                   // how strongly the lamps along the road light cars
  float GlobalExposure = 0;                       // stops
  float GlobalDiffuse = 1;                        // strength of the sunlight
  engine::Ref<engine::Transform> lightDirection;  // the sun shines along its z axis
  float shadowStrength = .87f;                    // 0 to 1

  // Ambient light.
  float GlobalAmbience = .25f;  // strength
  engine::Color AmbientColor{0, 0, 0, 0};
  float AmbientShift = 0;  // strengthens the light from above, and weakens it from below

  engine::Color LowClampColor{0, 0, 0, 0};      // tint of dark colours, with its strength as alpha
  float lowGradeThreshhold = .5f;               // brightness up to which colours are dark
  float globalShadowGradeMultiplier = .6f;      // factor of this tint's strength
  engine::Color HighClampColor{0, 0, 0, 0};     // tint of bright colours
  float highGradeThreshhold = .5f;              // brightness from which colours are bright
  float globalHighlightGradeMultiplier = .33f;  // factor of this tint's strength

  float lightColorShiftPower = 0;  // how far the sunlight takes on the following colour, 0 to 1
  engine::Color lightColorShift{0, 0, 0, 0};
  float shadowColorShiftPower = 0;  // in spite of its name, the same for the light reflected by the ground
  engine::Color shadowColorShift{0, 0, 0, 0};

  engine::Color FogColor{0, 0, 0, 0};
  float FogStart = 75;      // m from the camera
  float FogDensity = 0;     // the higher, the faster fog thickens with the distance
  float FogMax = 1;         // largest share of fog in a colour
  float FogLumaGate = .6f;  // brightness from which lights shine through the fog
  float HazeLight = .45f;   // factor of the haze around the sun

  float TextureContrast = 0;   // contrast of materials; 0 is neutral
  float PostContrast = .5f;    // .5 is neutral
  float PostSaturation = .5f;  // .5 is neutral

  // Last correction of the finished picture; 0 is neutral.
  engine::Color globalPostColor{0, 0, 0, 0};
  float globalPostColorStrength = 0;
  float globalPostContrast = 0;
  float globalPostLightness = 0;

  // Colours of cars: their paint, the ambient light on them, and their reflections. Each colour is multiplied by 1 + its boost.
  engine::Color carDiffuseMultiplier;
  float carDiffuseBoost = 0;
  engine::Color carAmbientMultiplier;
  float carAmbientBoost = 0;
  float carReflectionMultiplier = 1;

  // These fields aren't global shader values.
  engine::Ref<engine::Material> skyBoxMaterial;
  engine::Ref<engine::Texture> texCube;        // the sky that wet roads reflect
  engine::Ref<engine::Texture> puddleTexture;  // the shapes of the puddles on wet roads

  void UpdateValues();          // call it after changing fields
  void UpdateValuesByHalf();    // the same with half of each value, for comparison
  void ApplySettings();         // sends the values of the last update to the shaders
  void BlendSettings(float p);  // blends from the current global values to this scheme's; p can exceed 1

 private:
  void CacheValues(float factor);
  std::vector<std::pair<engine::PropertyId, float>> floats;  // global shader values, as of the last update
  std::vector<std::pair<engine::PropertyId, engine::Color>> colors;
};
