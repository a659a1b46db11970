#pragma once
#include <any>
#include <vector>
#include "engine/render/Camera.h"
#include "toolkit/framework/UIModule.h"

// One tab of the home screen. The main navigation shows, hides and slides it.
class HomeScreenModule : public UIModule {
 public:
  virtual std::any GetHistoryTag() { return {}; }   // the state to restore when the player returns
  virtual void ParseHistoryTag(const std::any&) {}  // the item of a HomeHistoryTag, after the tab was selected
  virtual void HandleBackButton() {}  // closes a view that covers the tab; without one, the back key leads to the race tab
  virtual void OnScreenOpenedWhenAlreadyOpened() {}  // called when its button is pressed again
  virtual void OnScreenSlidingStarts(bool) {}        // true: in, false: out

  // Limits the cameras of a tab with 3D content to the part of the screen that the tab covers, in fractions of the screen's width.
  void SetCameraViewRect(float x, float width);

  // ---- not called by the game yet, since no tab has cameras of its own
  void SetGarageCamera(engine::Ref<engine::Camera> camera);
  void SetGarageCameras(const std::vector<engine::Ref<engine::Camera>>& cameras) {
    for (auto& camera : cameras) SetGarageCamera(camera);
  }

 protected:
  void OnOpen() override;

 private:
  std::vector<engine::Ref<engine::Camera>> garageCameras;
};
