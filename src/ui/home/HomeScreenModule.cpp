#include "ui/home/HomeScreenModule.h"
#include "engine/interface/Controls.h"

using namespace engine;

void HomeScreenModule::OnOpen() {
  UIModule::OnOpen();
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants, Inactive::Include);
  if (list && list->Content()) list->Content()->SetAnchoredPosition({0, 0});  // scrolls to the start
  if (Ref<engine::CanvasGroup> group = CanvasGroup()) group->SetBlocksTouches(true);
  SetCameraViewRect(0, 1);
}

void HomeScreenModule::SetCameraViewRect(float x, float width) {
  for (auto& camera : garageCameras) {
    if (!camera) continue;
    camera->SetEnabled(width > 0);
    // x: left edge; z: width
    camera->viewport.x = x;
    camera->viewport.z = width;
  }
}

void HomeScreenModule::SetGarageCamera(Ref<Camera> camera) {
  if (std::ranges::find(garageCameras, camera) == garageCameras.end()) garageCameras.push_back(camera);
}
