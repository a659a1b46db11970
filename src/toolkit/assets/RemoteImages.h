#pragma once
#include <memory>
#include <span>
#include <string>
#include <vector>
#include "engine/core/Callback.h"

namespace engine {
class Texture;
}

// A picture that the server names. It is fetched once, and kept in a file below the player's data folder.
class RemoteImageItem : public std::enable_shared_from_this<RemoteImageItem> {
 public:
  using TextureCallback = engine::Callback<engine::Ref<engine::Texture>>;
  static constexpr size_t largestFile = 4 << 20;  // bytes

  RemoteImageItem(std::string uid, std::string url, std::string prefix)
      : uid(std::move(uid)), url(std::move(url)), prefix(std::move(prefix)) {}
  void GetTexture(TextureCallback callback);     // at once or later; never, when there is no such picture
  void TryDownload(const std::string& address);  // unless it is there already; from another address, what there was goes
  void DeleteImageFromDisk() const;
  // The end of an address that can be the name of a file; "": it can't.
  static std::string GetFileNameFromUrl(const std::string& address);

 private:
  friend class RemoteImageDatabase;
  std::string Folder() const;
  std::string PathPlusFileName() const { return Folder() + "/" + GetFileNameFromUrl(url); }
  void Load();
  void Take(std::span<const uint8_t> file);

  std::string uid, url;
  std::string prefix;  // its folder
  std::string creationDate;
  int64_t timeLastRead = 0;  // s since 1970
  bool isLoading = false;
  std::vector<TextureCallback> waiting;
};

// All of them. Those that nobody has asked for in a week are forgotten with the next start of the game.
struct RemoteImageDatabase {
  using Item = std::shared_ptr<RemoteImageItem>;
  static Item Get(const std::string& uid, const std::string& url, const std::string& prefix);  // and begins to fetch it
  static void UnloadAllTextureData();                                                          // the files stay
};
