#include "ui/home/HomeScreenModule.h"
#include "engine/interface/Controls.h"

using namespace engine;

void HomeScreenModule::OnOpen() {
  UIModule::OnOpen();
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants, Inactive::Include);
  constexpr Vector2 initialScrollPosition{.5f, 0};  // units
  if (list && list->Content()) list->Content()->SetAnchoredPosition(initialScrollPosition);
  if (Ref<engine::CanvasGroup> group = CanvasGroup()) group->SetBlocksTouches(true);
  SetCameraViewRect(0, 1);
}

void HomeScreenModule::SetCameraViewRect(float x, float width) {
  for (auto& camera : garageCameras) {
    if (!camera) continue;
    camera->SetEnabled(width > 0);
    camera->viewport.x = x;
    camera->viewport.z = width;
  }
}

void HomeScreenModule::SetGarageCamera(Ref<Camera> camera) {
  if (std::ranges::find(garageCameras, camera) == garageCameras.end()) garageCameras.push_back(camera);
}
