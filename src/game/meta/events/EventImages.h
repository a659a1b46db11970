#pragma once
#include <map>
#include <string>
#include <utility>
#include "engine/core/Value.h"
#include "toolkit/assets/RemoteImages.h"

// The server's images for an event: for its card, its news and its races.
class EventImages {
 public:
  static constexpr const char* bannerFolder = "CachedEventBanners";
  using Image = RemoteImageDatabase::Item;  // may be null
  EventImages(std::string id, std::string cachedFolder) : id(std::move(id)), cachedFolder(std::move(cachedFolder)) {}

  void ParseAndRetrieve(const engine::Value& event) {
    banner = GetImage(event, "eventImage", "banner", bannerFolder);
    const engine::Value& images = event["images"];
    if (images.IsMap()) {
      news = GetImage(images, "news", "news", cachedFolder);
      newsEnd = GetImage(images, "newsEnd", "newsEnd", cachedFolder);
    }
  }
  void ParseAndRetrieveRaces(const engine::Value& data) {  // by race; races with the same address share an image
    races.clear();
    std::map<std::string, Image> imagesByAddress;
    for (auto& [race, entry] : data.AsMap()) {
      Image& image = imagesByAddress[entry["raceImage"].AsText()];
      if (!image) image = GetImage(entry, "raceImage", race, cachedFolder);
      races[race] = image;
    }
  }
  Image Banner() const { return banner; }
  Image News() const { return news; }
  Image GetRaceImage(const std::string& raceID) const {
    const auto found = races.find(raceID);
    return found == races.end() ? nullptr : found->second;
  }

  // ---- not called by the game yet
  Image NewsEnd() const { return newsEnd; }

 private:
  Image GetImage(const engine::Value& images, const char* key, const std::string& keyID, const std::string& folder) const {
    const std::string& address = images[key].AsText();
    return address.empty() ? nullptr : RemoteImageDatabase::Get(id + "_" + keyID, address, folder);
  }
  std::string id;
  std::string cachedFolder;
  Image banner;
  Image news;
  Image newsEnd;
  std::map<std::string, Image> races;
};
