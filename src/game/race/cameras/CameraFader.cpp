/*
 * Blends a colour over the camera's picture, with a material that is created once and gets its
 * colour anew at each Apply.
 */
#include "game/race/cameras/CameraFader.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(CameraFader);

void CameraFader::Declare(engine::Declaration& d) {
  ImageEffect::Declare(d);
  FIELD(m_Color);
  FIELD(m_Alpha);
}

void CameraFader::AtCreation() { mFadeMaterial = engine::Material::Create("Kovra/Camera Fader"); }

void CameraFader::Apply(engine::RenderTexture& source, engine::RenderTexture& destination) {
  if (!mFadeMaterial || m_Alpha <= 0) return Copy(source, destination);
  static const engine::PropertyId color = "_Color";
  // Both alphas count: m_Alpha .5 and a colour alpha of .8 give .4.
  mFadeMaterial->SetColor(color, {m_Color.r, m_Color.g, m_Color.b, m_Alpha * m_Color.a});
  Draw(source, destination, *mFadeMaterial);
}
