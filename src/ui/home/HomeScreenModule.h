#pragma once
#include <any>
#include <vector>
#include "engine/render/Camera.h"
#include "toolkit/framework/UIModule.h"

// One tab of the home screen. The main navigation shows, hides and slides it.
class HomeScreenModule : public UIModule {
 public:
  // ---- the place within the tab to which the player returns, such as a section of the store
  virtual std::any GetHistoryTag() { return {}; }
  virtual void ParseHistoryTag(const std::any& /*tag*/) {}  // opens that place; the tab is already selected

  // ---- navigation
  virtual void OnScreenOpenedWhenAlreadyOpened() {}        // the tab was selected although it is open already
  virtual void OnScreenSlidingStarts(bool /*slideIn*/) {}  // slideIn: false if the tab slides out
  // Handles the back key in the garage, and in the race tab during a search for opponents. The home screen handles it otherwise.
  virtual void HandleBackButton() {}

  // ---- cameras that draw behind the tab. No tab has any yet, so the first function has no effect, and the others aren't called.
  // Limits the cameras to the part of the screen that the tab covers. Left edge and width are fractions of the screen's width.
  void SetCameraViewRect(float x, float width);
  void SetGarageCamera(engine::Ref<engine::Camera> camera);  // adds a camera
  void SetGarageCameras(const std::vector<engine::Ref<engine::Camera>>& cameras) {
    for (auto& camera : cameras) SetGarageCamera(camera);
  }

 protected:
  void OnOpen() override;

 private:
  std::vector<engine::Ref<engine::Camera>> garageCameras;
};
