#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Callback.h"

namespace engine {
class Texture;
}

// A picture at an address that the server names. It is downloaded once, and kept between runs in a file in the player's data
// folder. For pictures that needn't be kept there is WebHelpers::LoadImageFromUrl.
class RemoteImageItem : public std::enable_shared_from_this<RemoteImageItem> {
 public:
  using TextureCallback = engine::Callback<engine::Ref<engine::Texture>>;

  RemoteImageItem(std::string uid, std::string url, std::string prefix)
      : uid(std::move(uid)), url(std::move(url)), prefix(std::move(prefix)) {}
  // Calls back at once if the picture is loaded, otherwise as soon as it is. After a failed download, or if the file is damaged,
  // the callback waits until the next call of GetTexture or TryDownload succeeds.
  void GetTexture(TextureCallback callback);
  void TryDownload(const std::string& address);  // downloads the file unless it exists; deletes that of another address
  void DeleteImageFromDisk() const;
  // Returns the last part of an address if that is a valid file name, else "".
  static std::string GetFileNameFromUrl(const std::string& address);

 private:
  friend struct RemoteImageDatabase;
  std::string Folder() const;
  std::string PathPlusFileName() const { return Folder() + "/" + GetFileNameFromUrl(url); }
  bool IsValid() const { return !GetFileNameFromUrl(url).empty(); }

  void Load();  // reads the file, or downloads it if there is none yet
  // address: that of the picture when its loading began
  void OnFileRead(const std::string& address, std::span<const uint8_t> file);
  void OnDownloaded(const std::string& address, const std::string& file);
  // Decodes the file and passes the picture to the waiting callbacks. Returns false if the file is damaged.
  bool DecodeForCallbacks(std::span<const uint8_t> file);

  // ---- stored in the database's file
  std::string uid;  // the game's own name for the picture, which stays when its address changes
  std::string url;
  std::string prefix;        // folder within the data folder
  std::string creationDate;  // time in s since 1970; only for people who read the file
  int64_t timeLastRead = 0;  // time in s since 1970 of the last call of RemoteImageDatabase::Get

  // ---- the current request
  bool isLoading = false;
  std::vector<TextureCallback> pendingCallbacks;
};

// All remote pictures. Those not requested for a week are deleted at the next start of the game.
struct RemoteImageDatabase {
  using Item = std::shared_ptr<RemoteImageItem>;
  // Returns the picture with that uid, and downloads it if necessary.
  static Item Get(const std::string& uid, const std::string& url, const std::string& prefix);
  static void UnloadAllTextureData();  // keeps the files

 private:
  static void Read();  // reads the list of pictures at the first use, and deletes expired pictures
  static void Write();
  static void SaveSoon();
};
