#pragma once
#include <any>
#include "engine/render/Camera.h"
#include "toolkit/framework/UIModule.h"

// One tab of the home screen. The main navigation shows, hides and slides it; the cameras of what it shows in 3D follow, so
// that they draw only on the part of the screen that the tab covers.
class HomeScreenModule : public UIModule {
 public:
  virtual std::any GetHistoryTag() { return {}; }    // what it needs to come back as it was
  virtual void ParseHistoryTag(const std::any&) {}   // the item of a HomeHistoryTag, after the tab was selected
  virtual void HandleBackButton() {}                 // only what covers the tab: else it leads to the races
  virtual void OnScreenOpenedWhenAlreadyOpened() {}  // its button was pressed again
  virtual void OnScreenSlidingStarts(bool) {}        // in, or out

  void SetGarageCamera(engine::Ref<engine::Camera> camera);
  void SetGarageCameras(const std::vector<engine::Ref<engine::Camera>>& cameras) {
    for (auto& camera : cameras) SetGarageCamera(camera);
  }
  void SetCameraViewRect(float x, float width);  // shares of the screen; without a width they are off

  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  std::vector<engine::Ref<engine::Camera>> garageCameras;
};
