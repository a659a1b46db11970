/*
 * Puts a tab into its starting state at each opening, and keeps its cameras' viewports in step
 * with its position while MainNav slides it.
 */
#include "ui/home/HomeScreenModule.h"
#include "engine/interface/Controls.h"

using namespace engine;

void HomeScreenModule::OnOpen() {
  UIModule::OnOpen();
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants, Inactive::Include);
  if (list && list->Content()) list->Content()->SetAnchoredPosition({0, 0});          // scrolls to the start
  if (Ref<engine::CanvasGroup> group = CanvasGroup()) group->SetBlocksTouches(true);  // disabled when the module slid out
  SetCameraViewRect(/*x=*/0, /*width=*/1);
}

void HomeScreenModule::SetCameraViewRect(float x, float width) {
  for (auto& camera : garageCameras) {
    if (!camera) continue;
    // MainNav passes 1 - |offset| as the width, so a tab fully outside has width 0 and its cameras
    // are switched off.
    camera->SetEnabled(width > 0);
    const Vector4 old = camera->viewport;  // x, y, width, height
    camera->viewport = {x, old.y, width, old.w};
  }
}

void HomeScreenModule::SetGarageCamera(Ref<Camera> camera) {
  const bool isKnown = std::ranges::find(garageCameras, camera) != garageCameras.end();
  if (!isKnown) garageCameras.push_back(camera);
}
