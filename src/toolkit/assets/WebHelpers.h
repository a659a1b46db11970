#pragma once
#include <map>
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/render/Texture.h"

// Downloads files by HTTP. Pictures are cached in memory until the game ends, or until ForgetImage; for those that should be kept
// between runs there is RemoteImageDatabase.
class WebHelpers : public MonoSingleton<WebHelpers>::Default {
 public:
  using ImageCallback = engine::Callback<engine::Ref<engine::Texture>>;  // null if there is no such picture
  using DataCallback = engine::Callback<const std::string&>;             // "" after a failure, which is logged
  static void LoadImageFromUrl(const std::string& url, const ImageCallback& callback);
  static void ForgetImage(const std::string& url);                                 // the next request downloads it again
  static void DownloadData(const std::string& url, const DataCallback& callback);  // passes the file's content

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  static engine::Routine Download(std::string url, DataCallback callback);
  engine::Ref<engine::Texture> StoreImage(const std::string& url, const std::string& file);  // null if it can't be decoded
  std::map<std::string, engine::Owned<engine::Texture>> images;                              // by the image's web address
};
