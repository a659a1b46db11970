#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// A picture from the net, covering its frame. While it comes, a ring turns in its place.
class CloudImage : public engine::RectPart {
 public:
  static constexpr float minimumLoadingDuration = .3f;  // s: no ring flashes up
  void Download(const std::string& address, engine::Callback<> done = nullptr);
  engine::Ref<engine::Texture> Picture() const { return image->GetTexture(); }  // none: there is no such picture, or not yet
  void SetShape(float heightByWidth);                                           // in a list that gives it its width
  void AtResized() override;
  void AtDestruction() override { engine::Kill(delayTween); }
  void Declare(engine::Declaration& d) override;

 private:
  void Display(engine::Ref<engine::Texture> picture, engine::Callback<> done);

  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::SceneObject> loadingIndicator;
  engine::Ref<engine::Tween> delayTween;
  float shape = 0;    // height by width; 0: others give it both
  int downloads = 0;  // only the last one counts
};
