#pragma once
#include <map>
#include <string>
#include <utility>
#include "engine/core/Value.h"
#include "toolkit/assets/RemoteImages.h"

// The server's images for an event.
class EventImages {
 public:
  using Image = RemoteImageDatabase::Item;                           // may be null
  static constexpr const char* bannerFolder = "CachedEventBanners";  // where the device keeps the banners of all events

  // id: the event's id, with which the names of its images begin. cachedFolder: where the device keeps them, except for banners.
  EventImages(std::string id, std::string cachedFolder) : id(std::move(id)), cachedFolder(std::move(cachedFolder)) {}

  // These functions read the addresses from the server's data about the event, and start the downloads.
  void ParseAndRetrieve(const engine::Value& event);
  void ParseAndRetrieveRaces(const engine::Value& data);  // data: by race id

  Image Banner() const { return banner; }  // for the event's card on the home screen
  Image GetRaceImage(const std::string& raceID) const;

  // ---- not called by the game yet
  Image News() const { return news; }
  Image NewsEnd() const { return newsEnd; }  // for the news that the event has ended

 private:
  // Starts the download. name: distinguishes the image from the event's other images
  Image GetImage(const engine::Value& address, const std::string& name, const std::string& folder) const;

  std::string id;
  std::string cachedFolder;
  Image banner;
  Image news;
  Image newsEnd;
  std::map<std::string, Image> races;  // by id
};
