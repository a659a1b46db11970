#include "ui/home/HomeScreenModule.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Controls.h"

using namespace engine;

void HomeScreenModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(garageCameras);
}

void HomeScreenModule::OnOpen() {
  UIModule::OnOpen();
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants, Inactive::Include);
  if (list && list->Content()) list->Content()->SetAnchoredPosition({.5f, 0});
  if (Ref<engine::CanvasGroup> group = CanvasGroup()) group->SetBlocksTouches(true);
  for (auto& camera : garageCameras)
    if (camera) camera->SetEnabled(true);
}

void HomeScreenModule::SetGarageCamera(Ref<Camera> camera) {
  if (std::ranges::find(garageCameras, camera) == garageCameras.end()) garageCameras.push_back(camera);
}

void HomeScreenModule::SetCameraViewRect(float x, float width) {
  for (auto& camera : garageCameras) {
    if (!camera) continue;
    camera->SetEnabled(width > 0);
    camera->viewport.x = x;
    camera->viewport.z = width;
  }
}
