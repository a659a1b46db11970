/*
 * Passes the pictures' declared settings to their materials. ShineBorderImage sends a wrapped
 * clock in every frame, whereas ColorEffects sends its values only in Apply, which runs after
 * loading and after each setter.
 */
#include "toolkit/widgets/ShaderImages.h"
#include <cmath>
#include <string_view>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Material.h"

using namespace engine;

namespace UI {

REGISTER(ShineBorderImage);
REGISTER(AdvancedImage);
REGISTER(AdvancedRawImage);

void ShineBorderImage::Declare(Declaration& d) {
  Image::Declare(d);
  FIELD(m_ShineRotationSpeed);
}
void ShineBorderImage::EachFrame() {
  constexpr double period = 3600;  // s; an ever-growing time would lose precision in the shader
  // The remainder is taken in double, before the conversion to float, so precision doesn't depend
  // on how long the clock has run.
  GetMaterial()->SetFloat("_Seconds", float(std::fmod(Clock::realTime, period)));
}

template <class Picture> void ColorEffects<Picture>::Declare(Declaration& d) {
  Picture::Declare(d);
  FIELD(burnEnabled);
  FIELD(burnColor);
  FIELD(burnStrength);
  FIELD(hsvEnabled);
  FIELD(hsv);
}
static void SetShaderFeature(Material& material, std::string_view keyword, bool enabled) {
  if (enabled) material.EnableKeyword(keyword);
  else material.DisableKeyword(keyword);
}
template <class Picture> void ColorEffects<Picture>::Apply() {
  Material& material = *this->GetMaterial();
  SetShaderFeature(material, "BURN", burnEnabled);
  SetShaderFeature(material, "HSV", hsvEnabled);
  material.SetColor("_BurnColor", burnColor);
  material.SetFloat("_BurnStrength", burnStrength);
  material.SetVector("_HSV", Vector4(hsv, 0));
  this->MarkForRedraw();
}
// The templates' Declare and Apply are defined here, so other sources can link them only for these
// two pictures. Another base class needs its own line.
template class ColorEffects<Image>;
template class ColorEffects<RawImage>;

}  // namespace UI
