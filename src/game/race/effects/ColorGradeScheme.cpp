/*
 * Sends the look described by a scheme's fields to the shaders as global values. Two tables pair
 * each shader name with a field, and CacheValues goes through them to copy the fields into lists
 * of names and values. ApplySettings and BlendSettings read only these lists, so a changed field
 * has no effect on the shaders until UpdateValues runs again. If nothing was cached before, both
 * fill the lists themselves at full strength.
 */
#include "game/race/effects/ColorGradeScheme.h"

using engine::Color, engine::PropertyId, engine::ShaderGlobals;

// A global shader value, and the field that contains it.
template <class T> struct SchemeField {
  PropertyId name;
  T ColorGradeScheme::*field;
};

// A number reaches the shaders only if it has an entry in this table. The table is built on the
// first call and shared by all schemes, since it holds pointers to members rather than values.
static const std::vector<SchemeField<float>>& Numbers() {
  using S = ColorGradeScheme;
  // Some names differ from their fields, and three kinds of contrast are easily confused:
  // TextureContrast becomes _GlobalContrast, PostContrast becomes _FinalContrast, and
  // globalPostContrast becomes _GlobalPostContrast.
  static const std::vector<SchemeField<float>> numbers{
      {"_FogStart", &S::FogStart},
      {"_FogLumaGate", &S::FogLumaGate},
      {"_AmbientShift", &S::AmbientShift},
      {"_GlobalDiffuse", &S::GlobalDiffuse},
      {"_GlobalAmbience", &S::GlobalAmbience},
      {"_GlobalContrast", &S::TextureContrast},
      {"_GlobalExposure", &S::GlobalExposure},
      {"_CarLightMapPower", &S::CarLightmapPower},
      {"_FogDensity", &S::FogDensity},
      {"_FogMax", &S::FogMax},
      {"_HazeLight", &S::HazeLight},
      {"_LightColorShiftPower", &S::lightColorShiftPower},
      {"_ShadowColorShiftPower", &S::shadowColorShiftPower},
      {"_ShadowStrength", &S::shadowStrength},
      {"_HighGradeThreshhold", &S::highGradeThreshhold},
      {"_LowGradeThreshhold", &S::lowGradeThreshhold},
      {"_FinalContrast", &S::PostContrast},
      {"_FinalSaturation", &S::PostSaturation},
      {"_GlobalPostColorStrength", &S::globalPostColorStrength},
      {"_GlobalPostContrast", &S::globalPostContrast},
      {"_GlobalPostLightness", &S::globalPostLightness},
      {"_GlobalShadowGradePowerMultiplier", &S::globalShadowGradeMultiplier},
      {"_GlobalHighlightGradePowerMultiplier", &S::globalHighlightGradeMultiplier},
      {"_GlobalCarDiffuseBoost", &S::carDiffuseBoost},
      {"_GlobalCarAmbientBoost", &S::carAmbientBoost},
      {"_GlobalCarReflectionMultiplier", &S::carReflectionMultiplier},
  };
  return numbers;
}

static const std::vector<SchemeField<Color>>& Colors() {
  using S = ColorGradeScheme;
  static const std::vector<SchemeField<Color>> colors{
      {"_AmbientColor", &S::AmbientColor},
      {"_ColorDark", &S::LowClampColor},
      {"_ColorLight", &S::HighClampColor},
      {"_FogColor", &S::FogColor},
      {"_LightColorShift", &S::lightColorShift},
      {"_ShadowColorShift", &S::shadowColorShift},
      {"_GlobalPostColor", &S::globalPostColor},
      {"_GlobalCarDiffuseMultiplier", &S::carDiffuseMultiplier},
      {"_GlobalCarAmbientMultiplier", &S::carAmbientMultiplier},
  };
  return colors;
}

// Keeps the values that ApplySettings sends, so that they can also be halved for comparison.
void ColorGradeScheme::CacheValues(float factor) {
  // Without clearing, each update would add a second entry for every name.
  floats.clear();
  colors.clear();
  for (const auto& [name, field] : Numbers()) floats.push_back({name, this->*field * factor});
  for (const auto& [name, field] : Colors()) {
    // Alpha is scaled as well, since it can carry a strength, as in LowClampColor.
    const Color c = this->*field;
    colors.push_back({name, {c.r * factor, c.g * factor, c.b * factor, c.a * factor}});
  }
}
void ColorGradeScheme::UpdateValues() { CacheValues(1); }
// Halves every number whatever its unit, so a FogStart of 75 m becomes 37.5 m.
void ColorGradeScheme::UpdateValuesByHalf() { CacheValues(.5f); }

void ColorGradeScheme::ApplySettings() {
  // The table of numbers is never empty, so an empty list means that the colours aren't cached yet
  // either.
  if (floats.empty()) CacheValues(1);
  for (const auto& [name, value] : floats) ShaderGlobals().SetFloat(name, value);
  for (const auto& [name, color] : colors) ShaderGlobals().SetColor(name, color);
}

void ColorGradeScheme::BlendSettings(float p) {
  if (floats.empty()) CacheValues(1);
  for (const auto& [name, value] : floats) {
    const float current = ShaderGlobals().GetFloat(name);
    // Starts from the current global value, so repeated calls add up: from 0 towards 1 with p =
    // .5, the first call gives .5 and the second .75. A p of 1 reaches the scheme's value, and a
    // higher one overshoots it.
    ShaderGlobals().SetFloat(name, current + (value - current) * p);
  }
  for (const auto& [name, color] : colors) ShaderGlobals().SetColor(name, ShaderGlobals().GetColor(name).Mix(color, p));
}
