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

// ---- drivers and characters

constexpr int avatarCount = 24;  // players can choose one of them

std::string AvatarPath(int i) { return "Textures/Avatars/Avatar_" + std::string(i < 10 ? "0" : "") + std::to_string(i); }

std::vector<std::string> AllAvatarPaths() {
  std::vector<std::string> paths;
  for (int i = 0; i < avatarCount; ++i) paths.push_back(AvatarPath(i));
  return paths;
}

Owned<Texture> MakeAvatar(const std::string& path) {
  if (path.ends_with("/Missing")) return SpriteTexture("icon/missing", 128, 128);
  for (int i = 0; i < avatarCount; ++i)
    if (path == AvatarPath(i)) return SpriteTexture("face/" + std::to_string(i + 1), 256, 256);
  return nullptr;
}

const ResourceMaker avatars("Textures/Avatars/*", &MakeAvatar, ResourceSource::OnMainThread, &AllAvatarPaths);

// Returns the name of the rival with an avatar, or the avatar's own name if no rival has it.
std::string RivalName(const std::string& avatar) {
  for (Row<DOpponentCharacter> rival : Data_Gameplay::OpponentCharacter())
    if (rival->avatarImage == avatar) return rival->GetCopy(DCopy::eLanguage::en);
  return avatar;
}

// Returns "woman" or "man" if the name of a rival tells it, otherwise "".
std::string GenderOf(const std::string& name) {
  static constexpr std::string_view women[] = {"Alexa", "Amber", "Birdie", "Cassidy", "Echo", "Goldie", "Iris", "Juno", "Nova",
      "Patty", "Phoenix", "Poppy", "Ree", "Remi", "Rhea", "Vega", "Yola"};
  static constexpr std::string_view men[] = {"Amedeo", "Ben", "Bobby", "Clay", "Dawg", "Downey", "Dusty", "Fritz", "Loco", "Logan",
      "Maverick", "Niko", "Steel", "Steve", "Svan", "Wilder", "Xander", "Zed"};
  if (std::ranges::count(women, name)) return "woman";
  return std::ranges::count(men, name) ? "man" : "";
}

// Makes a rival's face. A rival with the name of a character of the story has that character's face.
Owned<Texture> MakeRivalFace(const std::string& path) {
  const std::string name = RivalName(BaseName(path));
  if (Owned<Texture> characterFace = SpriteTexture("head/" + name, 256, 256)) return characterFace;

  constexpr int rivalFaces = 400;
  const int face = drivers::firstRivalFace + PickByName(path, rivalFaces);
  return SpriteTexture("face/" + GenderOf(name) + std::to_string(face), 256, 256);
}

const ResourceMaker rivalFaces("Textures/AIAvatars/*", &MakeRivalFace);

const ResourceMaker characters("Textures/Characters/Char_*",
    [](const std::string& path) { return SpriteTexture("person/" + WithoutPrefix(BaseName(path), "Char_"), 480, 600); });

// The background of a character who speaks: "GreenSmoke".
const ResourceMaker smoke("Textures/Backgrounds/*Smoke",
    [](const std::string& path) { return SpriteTexture("smoke/" + ToLower(WithoutSuffix(BaseName(path), "Smoke")), 512, 512); });

// The emblem that a character wears: "Badge_DDS", and "Badge_DDS_black" for panels.
const ResourceMaker badges("Textures/CharacterBadges/Badge_*",
    [](const std::string& path) { return SpriteTexture("crest/" + WithoutPrefix(BaseName(path), "Badge_"), 128, 128); });

// ---- places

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

const ResourceMaker crews("Crews/CrewsBackground", [](const std::string&) { return SpriteTexture("place/downtown", 1280, 720); });

// ---- races, missions and leagues

const ResourceMaker targets("Textures/TakedownTargetIcons/*",
    [](const std::string& path) { return SpriteTexture("target/" + ToLower(BaseName(path)), 128, 128); });

const ResourceMaker takedowns(
    "Textures/TakedownIcons/*", [](const std::string& path) { return SpriteTexture("takedown/" + BaseName(path), 96, 96); });

// The background of a mission on the board, in the colour of a name: "Panel_Vorlan", "Panel_Red".
const ResourceMaker missions("Textures/MissionBackgrounds/Panel_*",
    [](const std::string& path) { return SpriteTexture("banner/" + ToLower(LastWord(path)), 640, 160); });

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

// ---- the store and its offers

// "GoldPack_002" is the second pack of gold in the store.
const ResourceMaker purchases("Textures/IAPIcons/*", [](const std::string& path) {
  if (path.ends_with("removeAds")) return SpriteTexture("product/no-adverts", 400, 320);
  const std::string currency = path.find("Cash") != path.npos ? "cash" : "gold";
  const int number = std::atoi(LastWord(path).c_str());
  return SpriteTexture("product/" + currency + std::to_string(number), 400, 320);
});

const ResourceMaker cases(
    "Textures/Cases/*", [](const std::string& path) { return SpriteTexture("case/" + std::string(CaseRarity(path)), 256, 256); });

const ResourceMaker offers("Textures/OfferPack/*", [](const std::string& path) {
  const int height = path.ends_with("Background") ? 320 : 448;
  return SpriteTexture("offer/" + BaseName(path), 640, height);
});

// ---- cars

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

// The cars of the characters Vorlan and Dresk.
const ResourceMaker vorlanCar("Textures/OfferPack/OfferPackChainVorlanCar", [](const std::string&) { return Photo("vorlan"); });
const ResourceMaker dreskCar("Textures/OfferPack/OfferPackChainDreskCar", [](const std::string&) { return Photo("flipcar"); });

// ---- logos

const ResourceMaker films(
    "Textures/MovieLogos/*", [](const std::string& path) { return SpriteTexture("film/" + BaseName(path), 720, 240); });

const ResourceMaker logos(
    "Textures/LocalisedLogos/logo_*", [](const std::string&) { return SpriteTexture("logo/name", 1120, 540); });

}  // namespace
}  // namespace content
