#pragma once
#include "engine/core/Color.h"
#include "engine/core/Transform.h"
#include "engine/render/Material.h"

// The look of a place at a time of day and in a certain weather: sun, shadows, atmosphere, colour grading and sky. It belongs to a
// resource "ColorManagement/Schemes/…". Its numbers and colours become global shader values; the source file lists their names.
class ColorGradeScheme : public engine::Component {
 public:
  float CarLightmapPower = .5f;                    // how strongly the lamps along the road light cars
  float GlobalExposure = 0;                        // stops
  float GlobalDiffuse = 1, GlobalAmbience = .25f;  // strength of the sunlight and of the ambient light
  engine::Ref<engine::Transform> lightDirection;   // the sun shines along its z axis
  float shadowStrength = .87f;
  engine::Color AmbientColor{0, 0, 0, 0};
  float AmbientShift = 0;                   // strengthens ambient light from above, and weakens it from below
  engine::Color LowClampColor{0, 0, 0, 0};  // tint of dark colours, with its strength as alpha
  // lowGradeThreshhold: brightness up to which colours are dark. globalShadowGradeMultiplier: factor of the tint's strength.
  float lowGradeThreshhold = .5f, globalShadowGradeMultiplier = .6f;
  // Tint of bright colours, the brightness from which colours are bright, and the factor of the tint's strength.
  engine::Color HighClampColor{0, 0, 0, 0};
  float highGradeThreshhold = .5f, globalHighlightGradeMultiplier = .33f;
  float lightColorShiftPower = 0;  // how far the sunlight takes on the following colour, 0 to 1
  engine::Color lightColorShift{0, 0, 0, 0};
  float shadowColorShiftPower = 0;  // the same for the light reflected by the ground
  engine::Color shadowColorShift{0, 0, 0, 0};
  // FogLumaGate: brightness from which lights shine through the fog. FogStart: m from the camera.
  float FogLumaGate = .6f, FogStart = 75;
  engine::Color FogColor{0, 0, 0, 0};
  // FogMax: largest share of fog in a colour. HazeLight: factor of the haze around the sun.
  float FogDensity = 0, FogMax = 1, HazeLight = .45f;
  float TextureContrast = 0;                            // contrast of materials; 0 is neutral
  float PostContrast = .5f, PostSaturation = .5f;       // .5 is neutral
  engine::Ref<engine::Texture> texCube, puddleTexture;  // for wet roads: the sky that they reflect, and the shapes of the puddles
  engine::Ref<engine::Material> skyBoxMaterial;
  engine::Color globalPostColor{0, 0, 0, 0};
  float globalPostColorStrength = 0, globalPostContrast = 0, globalPostLightness = 0;
  // Of cars: their paint, the ambient light on them, and their reflections. Each boost is added to a factor of 1.
  engine::Color carDiffuseMultiplier;
  float carDiffuseBoost = 0;
  engine::Color carAmbientMultiplier;
  float carAmbientBoost = 0, carReflectionMultiplier = 1;

  void UpdateValues();  // call after changing fields
  void UpdateValuesByHalf();
  void ApplySettings();
  void BlendSettings(float p);  // from the current global values to its own; p can exceed 1

 private:
  void CacheValues(float factor);
  std::vector<float> floats;  // last cached values, in the order of the lists in the source file
  std::vector<engine::Color> colors;
};
