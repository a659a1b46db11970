// Textures that the interface loads by path. Each shows the subject in its name, in the style of similar pictures.
#include <algorithm>
#include <cstdlib>
#include "content/PathParts.h"
#include "content/pictures/CarPhotos.h"
#include "content/pictures/CaseRarity.h"
#include "content/pictures/Drivers.h"
#include "content/pictures/SpriteTexture.h"
#include "core/TextHash.h"
#include "engine/core/Text.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/OpponentCharacter.h"

using namespace engine;

namespace content {
namespace {

// Returns a number from 0 to count - 1 that only depends on the file's name.
int PickByName(std::string_view path, int count) { return int(TextHash(BaseName(path)) % uint32_t(count)); }

constexpr int avatarCount = 24;  // players can choose one of them
std::string AvatarName(int i) { return "Textures/Avatars/Avatar_" + std::string(i < 10 ? "0" : "") + std::to_string(i); }
std::vector<std::string> AvatarPaths() {
  std::vector<std::string> paths;
  for (int i = 0; i < avatarCount; ++i) paths.push_back(AvatarName(i));
  return paths;
}
const ResourceMaker avatars(
    "Textures/Avatars/*",
    [](const std::string& path) -> Owned<Texture> {
      if (path.ends_with("/Missing")) return SpriteTexture("icon/missing", 128, 128);
      for (int i = 0; i < avatarCount; ++i)
        if (path == AvatarName(i)) return SpriteTexture("face/" + std::to_string(i + 1), 256, 256);
      return nullptr;
    },
    ResourceSource::OnMainThread, &AvatarPaths);

// Makes a rival's face. A rival with the name of a character of the story has that character's face. Others get a face by their
// name; some names tell whether it is a woman's or a man's.
Owned<Texture> MakeFace(const std::string& path) {
  static constexpr std::string_view women[] = {"Alexa", "Amber", "Birdie", "Cassidy", "Echo", "Goldie", "Iris", "Juno", "Nova",
      "Patty", "Phoenix", "Poppy", "Ree", "Remi", "Rhea", "Vega", "Yola"};
  static constexpr std::string_view men[] = {"Amedeo", "Ben", "Bobby", "Clay", "Dawg", "Downey", "Dusty", "Fritz", "Loco", "Logan",
      "Maverick", "Niko", "Steel", "Steve", "Svan", "Wilder", "Xander", "Zed"};
  std::string name = BaseName(path);
  for (Row<DOpponentCharacter> rival : Data_Gameplay::OpponentCharacter())
    if (rival->avatarImage == name) {
      name = rival->GetCopy(DCopy::eLanguage::en);
      break;
    }
  if (Owned<Texture> characterFace = SpriteTexture("head/" + name, 256, 256)) return characterFace;
  std::string kind;
  if (std::ranges::count(women, name)) kind = "woman";
  else if (std::ranges::count(men, name)) kind = "man";
  constexpr int rivalFaces = 400;
  const int face = drivers::firstRivalFace + PickByName(path, rivalFaces);
  return SpriteTexture("face/" + kind + std::to_string(face), 256, 256);
}
const ResourceMaker opponentFaces("Textures/AIAvatars/*", &MakeFace);

const ResourceMaker characters("Textures/Characters/Char_*",
    [](const std::string& path) { return SpriteTexture("person/" + WithoutPrefix(BaseName(path), "Char_"), 480, 600); });

// Draws one of four places, selected by the picture's name. The longest matching pattern wins, so this is for all pictures that
// have no maker of their own, here or in other files.
Owned<Texture> MakePlace(const std::string& path) {
  static constexpr const char* places[] = {"river", "docks", "mountain", "downtown"};
  return SpriteTexture(std::string("place/") + places[PickByName(path, std::size(places))], 768, 432);
}
const ResourceMaker backgrounds("Textures/Backgrounds/*", &MakePlace);
const ResourceMaker modes("Textures/GameModes/*", &MakePlace);
const ResourceMaker ladders("Textures/Ladders/*", &MakePlace);
const ResourceMaker events("Textures/LiveEvents/*", &MakePlace);
const ResourceMaker prizes("EventPrizeBG/*", &MakePlace);

// Each league has a place of its own: "VersusLeague07".
const ResourceMaker leaguePlaces("Textures/GameModes/VersusLeague*", [](const std::string& path) {
  static constexpr const char* places[] = {
      "docks", "ridge", "river", "raised", "quarry", "icefury", "freeway", "rampage", "icerush", "proving"};
  const int league = std::atoi(WithoutPrefix(BaseName(path), "VersusLeague").c_str());
  return SpriteTexture(std::string("place/") + places[std::clamp(league, 1, int(std::size(places))) - 1], 768, 432);
});

// The background of a character who speaks: "GreenSmoke".
const ResourceMaker smoke("Textures/Backgrounds/*Smoke",
    [](const std::string& path) { return SpriteTexture("smoke/" + ToLower(WithoutSuffix(BaseName(path), "Smoke")), 512, 512); });

// The emblem that a character wears: "Badge_DDS", and "Badge_DDS_black" for panels.
const ResourceMaker badges("Textures/CharacterBadges/Badge_*",
    [](const std::string& path) { return SpriteTexture("crest/" + WithoutPrefix(BaseName(path), "Badge_"), 128, 128); });

// The background of a mission on the board, in the colour of a name: "Panel_Vorlan", "Panel_Red".
const ResourceMaker missions("Textures/MissionBackgrounds/Panel_*",
    [](const std::string& path) { return SpriteTexture("banner/" + ToLower(LastWord(path)), 640, 160); });

const ResourceMaker crews("Crews/CrewsBackground", [](const std::string&) { return SpriteTexture("place/downtown", 1280, 720); });

const ResourceMaker cases(
    "Textures/Cases/*", [](const std::string& path) { return SpriteTexture("case/" + std::string(CaseRarity(path)), 256, 256); });

// Makes a league's badge, "Tournament_Level07", its outline, "Tournament_Level07-outline", or its emblem in white,
// "Tournament_Level07-Qd-outline".
Owned<Texture> MakeLeague(const std::string& path) {
  const size_t digits = path.find_first_of("0123456789", path.rfind('/'));
  if (digits == path.npos) return nullptr;
  std::string part = "league/";
  if (path.ends_with("-Qd-outline")) part = "league/sign";
  else if (path.ends_with("-outline")) part = "league/edge";
  return SpriteTexture(part + std::to_string(std::atoi(&path[digits])), 256, 256);
}
const ResourceMaker leagues("Textures/TournamentTiers/*", &MakeLeague);
const ResourceMaker leagueOutlines("Textures/TournamentTiersMask/*", &MakeLeague);

const ResourceMaker targets("Textures/TakedownTargetIcons/*",
    [](const std::string& path) { return SpriteTexture("target/" + ToLower(BaseName(path)), 128, 128); });

const ResourceMaker takedowns(
    "Textures/TakedownIcons/*", [](const std::string& path) { return SpriteTexture("takedown/" + BaseName(path), 96, 96); });

// "GoldPack_002" is the second pack of gold in the store.
const ResourceMaker purchases("Textures/IAPIcons/*", [](const std::string& path) {
  if (path.ends_with("removeAds")) return SpriteTexture("product/no-adverts", 400, 320);
  const int number = std::max(std::atoi(LastWord(path).c_str()), 1);
  constexpr int cashPictures = 3, goldPictures = 6;  // number of pictures in Products.cpp; further packs show the last picture
  const bool isCash = path.find("Cash") != path.npos;
  const std::string sprite = isCash ? "product/cash" + std::to_string(std::min(number, cashPictures))
                                    : "product/gold" + std::to_string(std::min(number, goldPictures));
  return SpriteTexture(sprite, 400, 320);
});

const ResourceMaker offers("Textures/OfferPack/*", [](const std::string& path) {
  const int height = path.ends_with("Background") ? 320 : 448;
  return SpriteTexture("offer/" + BaseName(path), 640, height);
});
const ResourceMaker films(
    "Textures/MovieLogos/*", [](const std::string& path) { return SpriteTexture("film/" + BaseName(path), 720, 240); });

// Returns the photo of a car without any changes. It is a copy, since CarPhotoTexture needs a texture of its own.
Owned<Texture> Photo(const std::string& car) {
  return CarPhotoTexture(car, 1024, 1024, [](const Texture& photo) {
    Owned<Texture> copy = Texture::Create(photo.Width(), photo.Height());
    copy->pixels = photo.pixels;
    return copy;
  });
}
// "HeroEscortCar": the car's name stands between the two words.
const ResourceMaker heroes("Textures/Series/Hero*Car",
    [](const std::string& path) { return Photo(ToLower(WithoutPrefix(WithoutSuffix(BaseName(path), "Car"), "Hero"))); });
const ResourceMaker vorlan("Textures/OfferPack/OfferPackChainVorlanCar", [](const std::string&) { return Photo("vorlan"); });
// Dresk drives the flip car.
const ResourceMaker dresk("Textures/OfferPack/OfferPackChainDreskCar", [](const std::string&) { return Photo("flipcar"); });

const ResourceMaker logos(
    "Textures/LocalisedLogos/logo_*", [](const std::string&) { return SpriteTexture("logo/name", 1120, 540); });

}  // namespace
}  // namespace content
