#pragma once
#include <map>
#include "boot/RemoteImages.h"
#include "engine/core/Value.h"

// The pictures that the server has for an event: for its news, and for its races.
class EventImages {
 public:
  using Image = RemoteImageDatabase::Item;             // none: there is none
  EventImages(std::string id, std::string cachedFolder) : id(std::move(id)), cachedFolder(std::move(cachedFolder)) {}

  void ParseAndRetrieve(const engine::Value& images) { news = GetImage(images, "news", "news"), newsEnd = GetImage(images, "newsEnd", "newsEnd"); }
  void ParseAndRetrieveRaces(const engine::Value& data) {              // by race
    races.clear();
    for (auto& [race, entry] : data.AsMap()) races[race] = GetImage(entry, "raceImage", race);
  }
  Image News() const { return news; }
  Image NewsEnd() const { return newsEnd; }
  Image GetRaceImage(const std::string& raceID) const {
    const auto found = races.find(raceID);
    return found == races.end() ? nullptr : found->second;
  }

 private:
  Image GetImage(const engine::Value& images, const char* key, const std::string& keyID) const {
    const std::string& address = images[key].AsText();
    return address.empty() ? nullptr : RemoteImageDatabase::Get(id + "_" + keyID, address, cachedFolder);
  }
  std::string id, cachedFolder;
  Image news, newsEnd;
  std::map<std::string, Image> races;
};
