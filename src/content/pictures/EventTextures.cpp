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

// ---- the looks of the events

struct EventLook {
  std::string_view name;   // beginning of the names of its pictures
  std::string_view place;  // name in Places.cpp
  std::string_view car;
  std::string_view host = {};       // character who invites the player, if any
  bool hasCarAsForeground = false;  // true: the card shows the car on a picture of its own, see MakeCardForeground
};
// The first match is used, so longer names come first.
constexpr EventLook eventLooks[] = {
    // daily challenges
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
    // chain events
    {"Vorlan", "freeway", "vorlan", "Vorlan"},
    {"Dresk", "blackout", "flipcar", "Dresk"},
    {"Zephra", "neon", "agera", "Zephra"},
    {"Calvex", "proving", "supersnake", "Calvex"},
    // community events, and special events. The names of special events' pictures begin with "SpecialEvent" or "Hero".
    {.name = "Community", .place = "hero", .car = "escort", .hasCarAsForeground = true},
    {.name = "SpecialEvent", .place = "hero", .car = "escort", .hasCarAsForeground = true},
    {.name = "Hero", .place = "hero", .car = "escort", .hasCarAsForeground = true},
};

// Returns null for unknown events.
const EventLook* FindLook(std::string_view pictureName) {
  const std::string name = WithoutPrefix(pictureName, "Char_");
  const auto* found = std::ranges::find_if(eventLooks, [&](const EventLook& look) { return name.starts_with(look.name); });
  return found == std::end(eventLooks) ? nullptr : found;
}

constexpr std::string_view defaultPlace = "river";
std::string PlaceSprite(const EventLook* look) { return "place/" + std::string(look ? look->place : defaultPlace); }

const ResourceMaker backgrounds("Textures/Backgrounds/*_Background",
    [](const std::string& path) { return SpriteTexture(PlaceSprite(FindLook(BaseName(path))), 896, 896); });

// ---- cards: the event's place, with its car or its host in front

constexpr int cardWidth = 512, cardHeight = 384;

// Draws a picture of a car between the event's name and the bar at the lower edge.
void DrawCarOnCard(Texture& card, const Texture& car) { DrawScaled(card, car, {.x = 140, .y = 92, .width = 260}); }

Owned<Texture> CardWithCar(std::string_view car, std::function<Owned<Texture>()> paintBackground) {
  return CarPhotoTexture(std::string(car), cardWidth, cardHeight, [paintBackground](const Texture& photo) {
    Owned<Texture> card = paintBackground();
    DrawCarOnCard(*card, *CropToContent(photo));
    return card;
  });
}

Owned<Texture> CardWithHost(std::string_view host, std::function<Owned<Texture>()> paintBackground) {
  return MakeLater(cardWidth, cardHeight, [paintBackground, portrait = "person/" + std::string(host)] {
    Owned<Texture> card = paintBackground();
    DrawScaled(*card, *SpriteTextureNow(portrait, 320, 400), {.x = 190, .y = -50, .width = 300});  // cut off at the lower edge
    return card;
  });
}

Owned<Texture> MakeCard(const std::string& path) {
  const EventLook* look = FindLook(BaseName(path));
  const std::string place = PlaceSprite(look);
  if (!look || look->hasCarAsForeground) return SpriteTexture(place, cardWidth, cardHeight);
  const auto paintPlace = [place] { return SpriteTextureNow(place, cardWidth, cardHeight); };
  return look->host.empty() ? CardWithCar(look->car, paintPlace) : CardWithHost(look->host, paintPlace);
}
const ResourceMaker cards("Textures/LiveEvents/*_ThumbBackground", &MakeCard);
const ResourceMaker cardsOfChainEvents("Textures/LiveEvents/*_Thumb", &MakeCard);

// Makes the picture in front of a card with hasCarAsForeground: the escort, or for community events a cloth that hides the car.
Owned<Texture> MakeCardForeground(const std::string& path) {
  const auto makeEmptyCard = [] { return Texture::Create(cardWidth, cardHeight); };
  if (!BaseName(path).starts_with("Community")) return CardWithCar("escort", makeEmptyCard);
  return MakeLater(cardWidth, cardHeight, [makeEmptyCard] {
    Owned<Texture> card = makeEmptyCard();
    DrawCarOnCard(*card, *SpriteTextureNow("event/cloth", 516, 300));
    return card;
  });
}
const ResourceMaker cardForegrounds("Textures/LiveEvents/*_ThumbForeground", &MakeCardForeground);

const ResourceMaker borders("Textures/LiveEvents/Border_*", [](const std::string& path) {
  std::string color = "FFDA00";
  if (path.ends_with("Claim")) color = "5AF800";
  else if (path.ends_with("Locked")) color = "8894A2";
  return SpriteTexture("event/border:" + color, 256, 256);
});

// ---- the events' cars, without a card

constexpr int overlayWidth = 1032, overlayHeight = 600;

// Returns a picture of the car above its shadow.
Owned<Texture> CarOnShadow(std::string_view car) {
  return CarPhotoTexture(std::string(car), overlayWidth, overlayHeight, [](const Texture& photo) {
    Owned<Texture> picture = SpriteTextureNow("event/shadow", overlayWidth, overlayHeight);
    const Owned<Texture> cropped = CropToContent(photo);
    const float widthAtFullHeight = float(overlayHeight) * float(cropped->Width()) / float(cropped->Height());
    const float width = std::min(float(overlayWidth), widthAtFullHeight);
    DrawScaled(*picture, *cropped, {.x = (float(overlayWidth) - width) / 2, .y = 0, .width = width});
    return picture;
  });
}

// Returns whether this is the car's name in any language.
bool HasName(Row<DCar> car, const std::string& name) {
  for (int language = 0; language < int(DCopy::eLanguage::LENGTH); ++language)
    if (EqualIgnoringCase(car->GetCopy(DCopy::eLanguage(language)), name)) return true;
  return false;
}

// Most events request the picture of their car by the event's name. Special and community events use the car's displayed name:
// "Escort RS1600_CarOverlay".
Owned<Texture> MakeCarOverlay(const std::string& path) {
  std::string name = BaseName(path);
  name.resize(name.rfind('_'));  // without its use: "_CarOverlay" or "_LadderTop"
  if (const EventLook* look = FindLook(name)) return CarOnShadow(look->car);
  for (Row<DCar> car : Data_Cars::car())
    if (HasName(car, name)) return CarOnShadow(car->id);
  return CarOnShadow("escort");
}
const ResourceMaker cars("Textures/LiveEvents/*_CarOverlay", &MakeCarOverlay);
const ResourceMaker carAboveChapters("Textures/LiveEvents/HeroEscort_LadderTop", &MakeCarOverlay);

const ResourceMaker coveredCar("Textures/LiveEvents/Community_OverlayForeground",
    [](const std::string&) { return SpriteTexture("event/cloth", overlayWidth, overlayHeight); });

// ---- the roads of races

// If several races of a series share a picture, it shows the road of the first of them.
const ResourceMaker roadsOfRaces("Textures/RaceLadder/*", [](const std::string& path) -> Owned<Texture> {
  for (const auto race : Data_Series::SeriesRaces())
    if (race->levelImage == BaseName(path)) return SpriteTexture("track/" + race->level, 512, 512);
  return nullptr;
});
const ResourceMaker roadsOfLevels(
    "Textures/Levels/*", [](const std::string& path) { return SpriteTexture("track/" + BaseName(path), 512, 512); });

// ---- sponsors and chapters

const ResourceMaker sponsorLogos("Textures/LiveEvents/*_Logo",
    [](const std::string& path) { return SpriteTexture("sponsor/" + ToLower(WithoutSuffix(BaseName(path), "_Logo")), 480, 160); });

const ResourceMaker backgroundOfChapters(
    "Textures/Backgrounds/SpecialEventLadderBackground", [](const std::string&) { return SpriteTexture("event/map", 1024, 1024); });

}  // namespace
}  // namespace content::eventtextures
