#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/render/Texture.h"

// Loads pictures from the net and keeps them for the run.
class WebHelpers : public MonoSingleton<WebHelpers>::Default {
 public:
  using ImageCallback = engine::Callback<engine::Ref<engine::Texture>>;                // none: there is no such picture
  static void LoadImageFromUrl(const std::string& url, const ImageCallback& callback);

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  engine::Routine Load(std::string url, ImageCallback callback);
  std::map<std::string, engine::Owned<engine::Texture>> images;        // by address
};
