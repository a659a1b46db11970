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

  // id: the event's id, with which the names of its images begin. cachedFolder: where the device keeps the images. Banners are in
  // bannerFolder.
  EventImages(std::string id, std::string cachedFolder) : id(std::move(id)), cachedFolder(std::move(cachedFolder)) {}

  // These functions read the addresses from the server's data about the event, and start the downloads.
  void ParseAndRetrieve(const engine::Value& event);
  void ParseAndRetrieveRaces(const engine::Value& data);  // data: by race id
  Image Banner() const { return banner; }
  Image News() const { return news; }
  Image GetRaceImage(const std::string& raceID) const;

  // ---- not called by the game yet
  Image NewsEnd() const { return newsEnd; }  // for the news that the event has ended

 private:
  // The image is stored under the event's id and the suffix.
  Image GetImage(const engine::Value& images, const char* key, const std::string& suffix, const std::string& folder) const;

  std::string id;
  std::string cachedFolder;
  Image banner;
  Image news;
  Image newsEnd;
  std::map<std::string, Image> races;  // by id
};
