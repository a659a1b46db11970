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

void TrainingStage::Connect() {
  if (!m_Camera) return;
  m_Camera->target = picture.get();
  m_Camera->SetEnabled(bool(picture));
}

void TrainingStage::Fit() {
  if (!shownIn) return;
  const Vector2 pixels = shownIn->rect.Size() * Vector2(shownIn->rect.LossyScale());
  const int width = int(std::ceil(pixels.x)), height = int(std::ceil(pixels.y));
  if (width < 1 || height < 1 || (picture && picture->Width() == width && picture->Height() == height)) return;
  picture = engine::RenderTexture::Create(width, height, std::max(1, Quality().samples));
  Connect();
  shownIn->SetTexture(picture.get());
  shownIn->SetColor({1, 1, 1, 1});
}

void TrainingStage::AtDestruction() {
  picture = nullptr;
  Connect();
}

}  // namespace UI
