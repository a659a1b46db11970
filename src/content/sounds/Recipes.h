#pragma once
#include <array>
#include <span>
#include <string_view>
#include <vector>
#include "content/sounds/SoundBuilder.h"

// The recipes of all sounds, which Sounds.cpp turns into recordings.
namespace content::sounds {

enum class Kind {
  World,    // one channel, placed in the scene
  Force,    // like World, in three strengths
  Speed,    // a loop in two strengths, for low and high speed
  Surface,  // one recording for each road surface
  Slide,    // like Surface, in two strengths
  Screen,   // in stereo, independent of the scene
  Place,    // like Screen, with one recording for each area
  Around,   // a stereo loop in two strengths, for sounds all around the listener
};
constexpr bool IsStereo(Kind kind) { return kind == Kind::Screen || kind == Kind::Place || kind == Kind::Around; }

// How an event sounds. Its recordings are made when they are needed, most of them in the background before that.
struct Recipe {
  std::string_view event;
  Kind kind;
  float loudness;  // dB, see Loudness()
  void (*make)(SoundBuilder& s);
};

// Kinds of roads, as CarAudio.cpp names them for the events' switch.
inline constexpr std::array<std::string_view, 4> surfaces{"Tarmac", "Dirt", "Water", "Snow"};

// Each of these lists is in a source file of its name, such as CarSounds.cpp.
std::span<const Recipe> CarRecipes();
std::span<const Recipe> TyreRecipes();
std::span<const Recipe> CollisionRecipes();
std::span<const Recipe> TrackRecipes();
std::span<const Recipe> ScreenRecipes();
std::span<const Recipe> RewardRecipes();
std::span<const Recipe> SignalRecipes();

inline std::array<std::span<const Recipe>, 7> AllRecipes() {
  return {CarRecipes(), TyreRecipes(), CollisionRecipes(), TrackRecipes(), ScreenRecipes(), RewardRecipes(), SignalRecipes()};
}

// Returns the recordings for one event of an engine type: "V8", "Idle". Empty for an unknown type.
std::vector<Layer> MakeEngineSound(std::string_view engineType, std::string_view event);
// Returns a piece of music; the menu and the race have several takes. Empty: no such piece.
std::vector<Layer> MakeMusic(std::string_view event, int take);

// Makes the ambient sound of an area. Its name is in SoundBuilder::surface, such as "LA_River".
void MakeAmbience(SoundBuilder& s);

// ---- sounds that several recipes contain

struct Hit {
  float hertz;       // pitch at which the sheet metal rings
  float sheetMetal;  // how much sheet metal gives way; 1: usual
};
void CarHit(SoundBuilder& s, const Hit& hit);  // metal on metal, from a tap to a wreck

}  // namespace content::sounds
