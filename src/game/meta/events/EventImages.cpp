#include "game/meta/events/EventImages.h"

using engine::Value;

EventImages::Image EventImages::GetImage(
    const Value& images, const char* key, const std::string& suffix, const std::string& folder) const {
  const std::string& address = images[key].AsText();
  return address.empty() ? nullptr : RemoteImageDatabase::Get(id + "_" + suffix, address, folder);
}

void EventImages::ParseAndRetrieve(const Value& event) {
  banner = GetImage(event, "eventImage", /*suffix=*/"banner", bannerFolder);
  const Value& images = event["images"];
  if (!images.IsMap()) return;
  news = GetImage(images, "news", /*suffix=*/"news", cachedFolder);
  newsEnd = GetImage(images, "newsEnd", /*suffix=*/"newsEnd", cachedFolder);
}

void EventImages::ParseAndRetrieveRaces(const Value& data) {
  races.clear();
  // Races with the same address share an image.
  std::map<std::string, Image> imagesByAddress;
  for (auto& [race, entry] : data.AsMap()) {
    Image& image = imagesByAddress[entry["raceImage"].AsText()];
    if (!image) image = GetImage(entry, "raceImage", /*suffix=*/race, cachedFolder);
    races[race] = image;
  }
}

EventImages::Image EventImages::GetRaceImage(const std::string& raceID) const {
  const auto found = races.find(raceID);
  return found == races.end() ? nullptr : found->second;
}
