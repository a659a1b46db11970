#pragma once
#include <any>
#include <vector>
#include "engine/render/Camera.h"
#include "toolkit/framework/UIModule.h"

// One tab of the home screen. The main navigation shows, hides and slides it.
class HomeScreenModule : public UIModule {
 public:
  // The place within the tab to which the player returns. ParseHistoryTag opens it, after the tab was selected.
  virtual std::any GetHistoryTag() { return {}; }
  virtual void ParseHistoryTag(const std::any&) {}

  // What the back key does in this tab. The home screen only asks the garage, and the race tab during a search for opponents.
  // Otherwise the key leads to the race tab, and from there out of the game.
  virtual void HandleBackButton() {}

  virtual void OnScreenOpenedWhenAlreadyOpened() {}        // the tab was selected although it is open already
  virtual void OnScreenSlidingStarts(bool /*slideIn*/) {}  // slideIn: false if the tab slides out

  // Limits the tab's own cameras to the part of the screen that the tab covers, in fractions of the screen's width. Without effect
  // so far, since no tab has such cameras.
  void SetCameraViewRect(float x, float width);

  // ---- not called by the game yet
  void SetGarageCamera(engine::Ref<engine::Camera> camera);
  void SetGarageCameras(const std::vector<engine::Ref<engine::Camera>>& cameras) {
    for (auto& camera : cameras) SetGarageCamera(camera);
  }

 protected:
  void OnOpen() override;

 private:
  std::vector<engine::Ref<engine::Camera>> garageCameras;
};
