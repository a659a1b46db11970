/*
 * Keeps a stage's camera, its render texture and the image that shows it in step. The size is
 * checked in each frame, but only a change creates a new texture, which is then handed to both the
 * camera and the image.
 */
#include "ui/training/TrainingStage.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Quality.h"

using namespace engine;

namespace UI {

REGISTER(TrainingIntro3DView);
REGISTER(TrainingBackdropEnvironment);

void TrainingStage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Camera);
  FIELD(m_Animator);
}

void TrainingStage::UpdateCamera() {
  if (!m_Camera) return;
  m_Camera->target = renderTexture.get();
  m_Camera->SetEnabled(bool(renderTexture));
}

void TrainingStage::UpdateResolution() {
  if (!targetImage) return;
  // Is rounded up below: 100.2 pixels give a texture 101 pixels wide.
  const Vector2 sizeInPixels = targetImage->rect.Size() * Vector2(targetImage->rect.LossyScale());
  const int width = int(std::ceil(sizeInPixels.x));
  const int height = int(std::ceil(sizeInPixels.y));
  if (width < 1 || height < 1) return;
  if (renderTexture && renderTexture->Width() == width && renderTexture->Height() == height) return;

  renderTexture = engine::RenderTexture::Create(width, height, {.samples = std::max(1, Quality().samples)});
  UpdateCamera();
  targetImage->SetTexture(renderTexture.get());
  targetImage->SetColor({1, 1, 1, 1});
}

void TrainingStage::AtDestruction() {
  // Has to be cleared first, since UpdateCamera() disables the camera only when there is no
  // texture.
  renderTexture = nullptr;
  UpdateCamera();
}

}  // namespace UI
