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
  // ---- pictures
  using ImageCallback = engine::Callback<engine::Ref<engine::Texture>>;  // receives null if there is no such picture
  static void LoadImageFromUrl(const std::string& url, const ImageCallback& callback);
  static void ForgetImage(const std::string& url);  // the next request downloads it again

  // ---- files
  using DataCallback = engine::Callback<const std::string&>;  // receives the file's content; "" after a failure, which is logged
  static void DownloadData(const std::string& url, const DataCallback& callback);

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  engine::Ref<engine::Texture> FindImage(const std::string& url) const;  // null if it isn't in memory
  void DecodeImage(const std::string& url, const std::string& file);     // adds the picture to `images` if the file is valid
  static engine::Routine Download(std::string url, DataCallback callback);

  std::map<std::string, engine::Owned<engine::Texture>> images;  // by web address
};
