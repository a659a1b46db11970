// Pictures of live events. Each event has its own place and hour, its car, and the character who invites the player. A picture's
// name consists of its owner and its use: "Daily_Takedown_ThumbBackground", "Char_Vorlan_CarOverlay".
#include "content/PathParts.h"
#include "content/pictures/CarPhotos.h"
#include "content/pictures/Montage.h"
#include "content/pictures/SpriteTexture.h"
#include "engine/core/Text.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/series/SeriesRaces.h"

using namespace engine;

namespace content::eventtextures {
namespace {

// The picture's name begins with the name of its look. The first match is used, so longer names come first.
struct EventLook {
  std::string_view name;
  std::string_view place;  // name in Places.cpp
  std::string_view car;
  std::string_view host = {};       // character who invites the player, if any
  bool hasCarAsForeground = false;  // true: the car, or a cloth over it, is a picture of its own in front of the card
};
constexpr EventLook eventLooks[] = {
    {"Daily_Distance_Siberia", "icerush", "iceram"},
    {"Daily_Distance_morvenaIndustrialPanic", "industry", "agera"},
    {"Daily_Distance_morvenaLandslideSiege", "quarry", "chargerOffroad"},
    {"Daily_Distance_morvenaRidgeRunner", "ridge", "agera"},
    {"Daily_Distance", "raised", "skylineR34"},
    {"Daily_Takedown_Siberia", "icefury", "crownOffroad"},
    {"Daily_Takedown_calvexCanyon", "canyon", "supersnake"},
    {"Daily_Takedown_calvexGutterRun", "gutter", "gtx"},
    {"Daily_Takedown_calvexRidgeRunner", "fearless", "eleanor"},
    {"Daily_Takedown", "rampage", "chargerdaytona"},
    {"Vorlan", "freeway", "vorlan", "Vorlan"},
    {"Dresk", "blackout", "flipcar", "Dresk"},
    {"Zephra", "neon", "agera", "Zephra"},
    {"Calvex", "proving", "supersnake", "Calvex"},
    {.name = "Community", .place = "hero", .car = "escort", .hasCarAsForeground = true},
    {.name = "SpecialEvent", .place = "hero", .car = "escort", .hasCarAsForeground = true},
    {.name = "Hero", .place = "hero", .car = "escort", .hasCarAsForeground = true},
};

const EventLook* FindLook(std::string_view pictureName) {
  const std::string name = WithoutPrefix(pictureName, "Char_");
  const auto* found = std::ranges::find_if(eventLooks, [&](const EventLook& look) { return name.starts_with(look.name); });
  return found == std::end(eventLooks) ? nullptr : found;
}

// ---- the textures

Owned<Texture> MakeBackground(const std::string& path) {
  const EventLook* look = FindLook(BaseName(path));
  return SpriteTexture("place/" + std::string(look ? look->place : "river"), 896, 896);
}
const ResourceMaker backgrounds("Textures/Backgrounds/*_Background", &MakeBackground);

constexpr int cardWidth = 512, cardHeight = 384;
constexpr int frameWidth = 1032, frameHeight = 600;  // of the frames that show an event's car without a card

// Draws a picture between the event's name and its bar.
void DrawOnCard(Texture& card, const Texture& picture) { DrawScaled(card, picture, {.x = 140, .y = 92, .width = 260}); }

Owned<Texture> CardWithCar(std::string_view car, std::function<Owned<Texture>()> paintBackground) {
  return CarPhotoTexture(std::string(car), cardWidth, cardHeight, [paintBackground](const Texture& photo) {
    Owned<Texture> card = paintBackground();
    DrawOnCard(*card, *CropToContent(photo));
    return card;
  });
}

// Makes the card of an event: its place with its car, or with the character who invites the player.
Owned<Texture> MakeCard(const std::string& path) {
  const EventLook* look = FindLook(BaseName(path));
  if (!look) return SpriteTexture("place/river", cardWidth, cardHeight);
  const std::string place = "place/" + std::string(look->place);
  if (look->hasCarAsForeground) return SpriteTexture(place, cardWidth, cardHeight);
  const auto paintPlace = [place] { return SpriteTextureNow(place, cardWidth, cardHeight); };
  if (look->host.empty()) return CardWithCar(look->car, paintPlace);
  return MakeLater(cardWidth, cardHeight, [paintPlace, host = "person/" + std::string(look->host)] {
    Owned<Texture> card = paintPlace();
    DrawScaled(*card, *SpriteTextureNow(host, 320, 400), {.x = 190, .y = -50, .width = 300});
    return card;
  });
}
const ResourceMaker cards("Textures/LiveEvents/*_ThumbBackground", &MakeCard), chainCards("Textures/LiveEvents/*_Thumb", &MakeCard);

// Returns a picture of the car above its shadow.
Owned<Texture> CarOnShadow(std::string_view car) {
  return CarPhotoTexture(std::string(car), frameWidth, frameHeight, [](const Texture& photo) {
    Owned<Texture> picture = SpriteTextureNow("event/shadow", frameWidth, frameHeight);
    const Owned<Texture> cropped = CropToContent(photo);
    const float carWidth = std::min(float(frameWidth), float(frameHeight) * float(cropped->Width()) / float(cropped->Height()));
    DrawScaled(*picture, *cropped, {.x = (float(frameWidth) - carWidth) / 2, .y = 0, .width = carWidth});
    return picture;
  });
}

// Returns whether this is the car's name in any language.
bool HasName(Row<DCar> car, const std::string& name) {
  for (int language = 0; language < int(DCopy::eLanguage::LENGTH); ++language)
    if (EqualIgnoringCase(car->GetCopy(DCopy::eLanguage(language)), name)) return true;
  return false;
}

// Makes the picture of an event's car. Special and community events request it by the car's displayed name instead of their own
// name: "Escort RS1600_CarOverlay".
Owned<Texture> MakeCarOverlay(const std::string& path) {
  std::string name = BaseName(path);
  name.resize(name.rfind('_'));  // without its use: "_CarOverlay" or "_LadderTop"
  if (const EventLook* look = FindLook(name)) return CarOnShadow(look->car);
  for (Row<DCar> car : Data_Cars::car())
    if (HasName(car, name)) return CarOnShadow(car->id);
  return CarOnShadow("escort");
}
const ResourceMaker cars("Textures/LiveEvents/*_CarOverlay", &MakeCarOverlay);

const ResourceMaker coveredCar("Textures/LiveEvents/Community_OverlayForeground",
    [](const std::string&) { return SpriteTexture("event/cloth", frameWidth, frameHeight); });
const ResourceMaker ladderTop("Textures/LiveEvents/HeroEscort_LadderTop", &MakeCarOverlay);

// The foreground of cards with hasCarAsForeground. It is as large as the card, and only shows the escort; or, for community events,
// a cloth that hides the car.
const ResourceMaker cardForegrounds("Textures/LiveEvents/*_ThumbForeground", [](const std::string& path) {
  const auto empty = [] { return Texture::Create(cardWidth, cardHeight); };
  if (!BaseName(path).starts_with("Community")) return CardWithCar("escort", empty);
  return MakeLater(cardWidth, cardHeight, [empty] {
    Owned<Texture> front = empty();
    DrawOnCard(*front, *SpriteTextureNow("event/cloth", 516, 300));
    return front;
  });
});

const ResourceMaker logos("Textures/LiveEvents/*_Logo",
    [](const std::string& path) { return SpriteTexture("event/" + ToLower(WithoutSuffix(BaseName(path), "_Logo")), 480, 160); });

// The road of a race. If several races of a series share a picture, it shows the road of the first of them.
const ResourceMaker roadsOfRaces("Textures/RaceLadder/*", [](const std::string& path) -> Owned<Texture> {
  for (const auto race : Data_Series::SeriesRaces())
    if (race->levelImage == BaseName(path)) return SpriteTexture("track/" + race->level, 512, 512);
  return nullptr;
});
const ResourceMaker roadsOfLevels(
    "Textures/Levels/*", [](const std::string& path) { return SpriteTexture("track/" + BaseName(path), 512, 512); });

const ResourceMaker borders("Textures/LiveEvents/Border_*", [](const std::string& path) {
  std::string color = "FFDA00";
  if (path.ends_with("Claim")) color = "5AF800";
  else if (path.ends_with("Locked")) color = "8894A2";
  return SpriteTexture("event/border:" + color, 256, 256);
});

const ResourceMaker ladderBackground(
    "Textures/Backgrounds/SpecialEventLadderBackground", [](const std::string&) { return SpriteTexture("event/map", 1024, 1024); });

}  // namespace
}  // namespace content::eventtextures
