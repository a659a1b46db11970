#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "content/sounds/SoundBuilder.h"

// The recipes of all sounds. Sounds.cpp follows them when the game needs a sound.
namespace content::sounds {

// Where a sound is heard, and what it depends on. This decides how many recordings it needs, and whether they are in stereo.
enum class Kind {
  // ---- one channel, placed in the scene
  World,    // a single recording
  Force,    // a hit in three strengths
  Speed,    // a loop in two strengths, for low and high speed
  Surface,  // one recording for each road surface
  Slide,    // like Surface, in two strengths
  // ---- in stereo
  Screen,  // a single recording
  Place,   // one recording for each area
  Around,  // a loop in two strengths, for wind all around the listener
};
inline constexpr float deepestSlide = .6f;  // strength of the second recording of a Slide, since cars rarely slide more
constexpr bool IsStereo(Kind kind) { return kind == Kind::Screen || kind == Kind::Place || kind == Kind::Around; }

// How an event sounds.
struct Recipe {
  std::string_view event;
  Kind kind;
  float loudness;  // dB, see SetLoudness
  void (*make)(SoundBuilder& s);
};

// Each of these lists is in a source file of its name, such as CarSounds.cpp.
std::span<const Recipe> CarRecipes();
std::span<const Recipe> TyreRecipes();
std::span<const Recipe> CollisionRecipes();
std::span<const Recipe> TrackRecipes();
std::span<const Recipe> HelicopterRecipes();
std::span<const Recipe> ScreenRecipes();
std::span<const Recipe> RewardRecipes();
std::span<const Recipe> SignalRecipes();

inline std::array<std::span<const Recipe>, 8> AllRecipes() {
  return {CarRecipes(), TyreRecipes(), CollisionRecipes(), TrackRecipes(), HelicopterRecipes(), ScreenRecipes(), RewardRecipes(),
      SignalRecipes()};
}

// Kinds of roads, as CarAudio.cpp names them for the events' switch.
inline constexpr std::array<std::string_view, 4> surfaces{"Tarmac", "Dirt", "Water", "Snow"};

// ---- sounds without a recipe: engines and music

// One recording of an event.
struct Layer {
  Clip clip;
  float blendValue = 0;     // speed, force or depth of a slide at which only this layer is heard, 0 to 1; in between, two are mixed
  std::string switchValue;  // road surface or area; "" if the sound doesn't depend on it
  float revolutions = 0;    // only for the loops of engines: revolutions per minute
  float introductionSeconds = 0;  // only for the music of races: length of the beginning, which repeats until the race starts
};

// Returns the recordings for one event of an engine type: "V8", "Idle". Empty for an unknown type.
std::vector<Layer> MakeEngineSound(std::string_view engineType, std::string_view event);

// Returns one of the songs of an event, which are its takes. Empty if there is no such song.
std::vector<Layer> MakeMusic(std::string_view event, int take);

// ---- sounds that recipes in other files contain

// Makes the ambient sound of the area SoundBuilder::surface, such as "LA_River".
void MakeAmbience(SoundBuilder& s);

// Makes the sound of metal on metal, from a tap to a wreck.
struct Hit {
  float hertz;       // pitch at which the sheet metal rings
  float sheetMetal;  // how much sheet metal gives way; 1: usual
};
void CarHit(SoundBuilder& s, const Hit& hit);

}  // namespace content::sounds
