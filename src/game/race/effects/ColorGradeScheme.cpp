#include "game/race/effects/ColorGradeScheme.h"

using engine::Color, engine::PropertyId, engine::ShaderGlobals;

struct SchemeNumber {
  PropertyId name;
  float ColorGradeScheme::*field;
};
static const std::vector<SchemeNumber>& Numbers() {
  using S = ColorGradeScheme;
  static const std::vector<SchemeNumber> numbers{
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

struct SchemeColor {
  PropertyId name;
  Color ColorGradeScheme::*field;
};
static const std::vector<SchemeColor>& Colors() {
  using S = ColorGradeScheme;
  static const std::vector<SchemeColor> colors{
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

void ColorGradeScheme::CacheValues(float factor) {
  floats.clear();
  colors.clear();
  for (const SchemeNumber& number : Numbers()) floats.push_back(this->*number.field * factor);
  for (const SchemeColor& color : Colors()) {
    const Color c = this->*color.field;
    colors.push_back({c.r * factor, c.g * factor, c.b * factor, c.a * factor});
  }
}
void ColorGradeScheme::UpdateValues() { CacheValues(1); }
void ColorGradeScheme::UpdateValuesByHalf() { CacheValues(.5f); }

void ColorGradeScheme::ApplySettings() {
  if (floats.empty()) CacheValues(1);
  for (size_t i = 0; i < floats.size(); ++i) ShaderGlobals().SetFloat(Numbers()[i].name, floats[i]);
  for (size_t i = 0; i < colors.size(); ++i) ShaderGlobals().SetColor(Colors()[i].name, colors[i]);
}

void ColorGradeScheme::BlendSettings(float p) {
  if (floats.empty()) CacheValues(1);
  for (size_t i = 0; i < floats.size(); ++i) {
    const float current = ShaderGlobals().GetFloat(Numbers()[i].name);
    ShaderGlobals().SetFloat(Numbers()[i].name, current + (floats[i] - current) * p);
  }
  for (size_t i = 0; i < colors.size(); ++i) {
    const Color current = ShaderGlobals().GetColor(Colors()[i].name);
    ShaderGlobals().SetColor(Colors()[i].name, current.Mix(colors[i], p));
  }
}
