/*
 * Draws full-screen image effects, each through one material. The three effects differ only in
 * where the material comes from: a field, a lookup texture, or one that takes a list of keywords.
 * All end in Through, which copies the picture unchanged when there is no material, so the
 * destination is filled either way.
 */
#include "race/effects/PostEffect.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"

using engine::RenderTexture;

REGISTER(PostEffect);
REGISTER(FastLUTPostprocess);

static void Through(engine::Material* material, RenderTexture& source, RenderTexture& destination) {
  if (material) engine::ImageEffect::Draw(source, destination, *material);
  else engine::ImageEffect::Copy(source, destination);
}

void PostEffect::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(material);
}
void PostEffect::Apply(RenderTexture& source, RenderTexture& destination) { Through(material.Get(), source, destination); }

void FastLUTPostprocess::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(lutTexture);
  FIELD(clampColorRangeTo01);
}
void FastLUTPostprocess::AtEnable() {
  if (!lutTexture) engine::LogWarning("Missing lut texture");
  Refresh();
}
// Makes a new material each time, so no keyword lingers from the one before. Without a texture the
// material is null and Apply just copies. A texture or flag changed while enabled takes effect
// only after another Refresh.
void FastLUTPostprocess::Refresh() {
  lutMat = lutTexture ? engine::Material::Create("Hidden/Ostrel/Postprocess/FastLut") : nullptr;
  if (!lutMat) return;
  lutMat->SetTexture("_LUTTex", lutTexture);
  if (clampColorRangeTo01) lutMat->EnableKeyword("HIGH_COLOR_RANGE");
}
void FastLUTPostprocess::Apply(RenderTexture& source, RenderTexture& destination) { Through(lutMat.get(), source, destination); }

namespace ShaderControl {

REGISTER(Effect);

void Effect::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(keywords);
}
void Effect::Apply(RenderTexture& source, RenderTexture& destination) {
  // Set again on every draw, so a changed keyword list shows at the next one.
  if (mat) mat->SetKeywords(keywords);
  Through(mat.get(), source, destination);
}

}  // namespace ShaderControl
