#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/render/Texture.h"

// Loads files from the net; pictures are kept for the run, or until they are forgotten.
class WebHelpers : public MonoSingleton<WebHelpers>::Default {
 public:
  using ImageCallback = engine::Callback<engine::Ref<engine::Texture>>;  // none: there is no such picture
  using DataCallback = engine::Callback<const std::string&>;             // "": there is none, with a line in the log
  static void LoadImageFromUrl(const std::string& url, const ImageCallback& callback);
  static void ForgetImage(const std::string& url);                                 // it is loaded anew when it is wanted again
  static void DownloadData(const std::string& url, const DataCallback& callback);  // bytes

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  static engine::Routine Download(std::string url, DataCallback callback);
  std::map<std::string, engine::Owned<engine::Texture>> images;  // by address
};
