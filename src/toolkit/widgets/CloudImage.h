#pragma once
#include <string>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// Shows a picture from a web address, so large that it covers its frame. A spinning ring is shown while it loads.
class CloudImage : public engine::RectPart {
 public:
  static constexpr float minimumLoadingDuration = .3f;                                 // s; keeps the ring from flashing up briefly
  void Download(const std::string& address, engine::Callback<> onComplete = nullptr);  // onComplete: also called after a failure
  // Returns null while the picture loads, or if there is none.
  engine::Ref<engine::Texture> Picture() const { return image->GetTexture(); }
  void SetHeightToWidth(float heightToWidth);  // sets the ratio of height to width, for lists that determine the width
  void AtResized() override;
  void AtDestruction() override { engine::Kill(delayTween); }
  void Declare(engine::Declaration& d) override;

 private:
  // start: s of real time at which the download began
  void AtLoaded(engine::Ref<engine::Texture> picture, double start, engine::Callback<> onComplete);
  void Display(engine::Ref<engine::Texture> picture, engine::Callback<> onComplete);

  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::SceneObject> loadingIndicator;
  engine::Ref<engine::Tween> delayTween;
  float heightToWidth = 0;  // 0: the template determines the height
  int downloads = 0;        // number of the latest download; results of earlier downloads are ignored
};
