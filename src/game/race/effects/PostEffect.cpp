/*
 * Redraws a camera's picture through a material, or copies it if there is none. The two derived
 * effects create and own their material, and point the base class's reference at it, which Apply
 * then uses.
 */
#include "game/race/effects/PostEffect.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"

using engine::RenderTexture;

REGISTER(PostEffect);
REGISTER(FastLUTPostprocess);

void PostEffect::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(material);
}
void PostEffect::Apply(RenderTexture& source, RenderTexture& destination) {
  if (material) Draw(source, destination, *material);
  else Copy(source, destination);
}

void FastLUTPostprocess::Declare(engine::Declaration& d) {
  PostEffect::Declare(d);
  FIELD(lutTexture);
  FIELD(clampColorRangeTo01);
}
void FastLUTPostprocess::AtEnable() {
  if (!lutTexture) engine::LogWarning("Missing lut texture", this);
  Refresh();
}
void FastLUTPostprocess::Refresh() {
  // Replacing the owned material gives up the previous one, so the base class's reference must
  // follow at once. Starting afresh also drops the keyword after clampColorRangeTo01 has been
  // switched off.
  lutMat = lutTexture ? engine::Material::Create("Hidden/Ostrel/Postprocess/FastLut") : nullptr;
  material = lutMat.get();
  if (!lutMat) return;
  lutMat->SetTexture("_LUTTex", lutTexture);
  // In spite of its name, this keyword limits colours to the range from 0 to 1.
  if (clampColorRangeTo01) lutMat->EnableKeyword("HIGH_COLOR_RANGE");
}

namespace ShaderControl {

REGISTER(Effect);  // ShaderControl::Effect; the global class of this name isn't registered

void Effect::Declare(engine::Declaration& d) {
  PostEffect::Declare(d);
  FIELD(keywords);
}
void Effect::AtCreation() {
  mat = engine::Material::Create("ChromaScreen");
  material = mat.get();
}
void Effect::Apply(RenderTexture& source, RenderTexture& destination) {
  // Set again for each picture, so that changed keywords take effect without a further call.
  if (mat) mat->SetKeywords(keywords);
  PostEffect::Apply(source, destination);
}

}  // namespace ShaderControl
