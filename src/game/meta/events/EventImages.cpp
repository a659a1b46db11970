/*
 * Turns the addresses in the server's event data into images of RemoteImageDatabase, one set for
 * the event itself and one looked up by race id.
 */
#include "game/meta/events/EventImages.h"

using engine::Value;

EventImages::Image EventImages::GetImage(const Value& address, const std::string& name, const std::string& folder) const {
  return address.AsText().empty() ? nullptr : RemoteImageDatabase::Get(id + "_" + name, address.AsText(), folder);
}

void EventImages::ParseAndRetrieve(const Value& event) {
  banner = GetImage(event["eventImage"], "banner", bannerFolder);
  const Value& images = event["images"];
  // Without this map, news and newsEnd keep their earlier images, though the banner has already
  // been replaced.
  if (!images.IsMap()) return;
  news = GetImage(images["news"], "news", cachedFolder);
  newsEnd = GetImage(images["newsEnd"], "newsEnd", cachedFolder);
}

void EventImages::ParseAndRetrieveRaces(const Value& data) {
  races.clear();
  std::map<std::string, Image> imagesByAddress;  // races with the same address share an image
  for (auto& [race, entry] : data.AsMap()) {
    const Value& address = entry["raceImage"];
    Image& image = imagesByAddress[address.AsText()];
    // The first race with an address names the shared image. Empty addresses leave it null, so
    // GetRaceImage returns null.
    if (!image) image = GetImage(address, race, cachedFolder);
    races[race] = image;
  }
}

EventImages::Image EventImages::GetRaceImage(const std::string& raceID) const {
  const auto found = races.find(raceID);
  return found == races.end() ? nullptr : found->second;
}
