// Makes sounds from their paths: finds the recipe of an event and makes its recordings.
#include <algorithm>
#include <charconv>
#include <cmath>
#include "content/PathParts.h"
#include "content/sounds/Recipes.h"
#include "engine/storage/ResourceMaker.h"

using engine::Owned, engine::Recording, engine::Sound;

namespace content::sounds {

static bool IsLoopInTwoStrengths(const Recipe& recipe) { return recipe.kind == Kind::Speed || recipe.kind == Kind::Around; }

// Returns by how much a layer is softer than the loudest one, in dB. A light hit is softer than a hard one, yet always audible.
static float Attenuation(const Recipe& recipe, float strength) {
  constexpr float hitRange = 15, loopRange = 5;  // dB between a layer of strength 0 and one of strength 1
  if (recipe.kind == Kind::Force) return hitRange * (1 - strength);
  return IsLoopInTwoStrengths(recipe) ? loopRange * (1 - strength) : 0;
}

// strength: 0 to 1; it becomes the layer's blendValue
static Layer MakeLayer(const Recipe& recipe, int take, float strength, std::string_view switchValue = "") {
  SoundBuilder builder(recipe.event, take, {.isStereo = IsStereo(recipe.kind), .strength = strength, .surface = switchValue});
  recipe.make(builder);
  RemoveRumble(builder.clip);
  if (!builder.clip.loops) {
    TrimEnd(builder.clip);
    FadeEnds(builder.clip, {.in = .0005f, .out = .02f});
  }
  SetLoudness(builder.clip, recipe.loudness - Attenuation(recipe, strength));
  return {.clip = std::move(builder.clip), .blendValue = strength, .switchValue = std::string(switchValue)};
}

// Returns the strengths in which a kind of sound is recorded. The mixer blends the two recordings that are nearest to the current
// strength. Slides end at .6, since cars rarely slide more.
static std::vector<float> StrengthsOf(Kind kind) {
  switch (kind) {
    case Kind::Force: return {.15f, .5f, 1};
    case Kind::Speed:
    case Kind::Around: return {.1f, 1};
    case Kind::Slide: return {.15f, .6f};
    default: return {1};
  }
}

static std::vector<Layer> LayersOfTake(const Recipe& recipe, int take) {
  const bool dependsOnSurface = recipe.kind == Kind::Surface || recipe.kind == Kind::Slide;
  std::vector<std::string_view> switchValues{""};
  if (dependsOnSurface) switchValues.assign(surfaces.begin(), surfaces.end());
  std::vector<Layer> layers;
  for (std::string_view switchValue : switchValues)
    for (float strength : StrengthsOf(recipe.kind)) layers.push_back(MakeLayer(recipe, take, strength, switchValue));
  return layers;
}

static const Recipe* FindRecipe(std::string_view event) {
  for (std::span<const Recipe> recipes : AllRecipes())
    for (const Recipe& recipe : recipes)
      if (recipe.event == event) return &recipe;
  return nullptr;
}

// variant: the part of the path after the "@": the number of a take; for ambient sounds the place, for engines their type
static std::vector<Layer> LayersOfEvent(const std::string& event, const std::string& variant) {
  // The engine type "V8" of EngineSounds.cpp is "PF_GroupV8" in car.tsv.
  constexpr std::string_view engineFolder = "Eng/", bankPrefix = "PF_Group";
  if (event.starts_with(engineFolder))
    return MakeEngineSound(WithoutPrefix(variant, bankPrefix), WithoutPrefix(event, engineFolder));
  int take = 0;
  std::from_chars(variant.data(), variant.data() + variant.size(), take);
  if (event.starts_with("Music/")) return MakeMusic(event, take);
  const Recipe* const recipe = FindRecipe(event);
  if (!recipe) return {};
  if (recipe->kind != Kind::Place) return LayersOfTake(*recipe, take);
  std::vector<Layer> layers;
  layers.push_back(MakeLayer(*recipe, /*take=*/0, /*strength=*/1, variant));
  return layers;
}

static Recording ToRecording(const Layer& layer) {
  const Clip& clip = layer.clip;
  const int channels = clip.right.empty() ? 1 : 2;
  Recording recording{.channels = channels,
      .loops = clip.loops,
      .blendValue = layer.blendValue,
      .switchValue = layer.switchValue,
      .revolutions = layer.revolutions,
      .cue = layer.cue};
  recording.samples.reserve(clip.left.size() * size_t(channels));
  auto add = [&](float sample) { recording.samples.push_back(int16_t(std::lround(std::clamp(sample, -1.f, 1.f) * 32767))); };
  for (size_t i = 0; i < clip.left.size(); ++i) {
    add(clip.left[i]);
    if (channels == 2) add(clip.right[i]);
  }
  return recording;
}

// Paths are "Sounds/EVENT@VARIANT"; the event may contain slashes.
static const engine::ResourceMaker maker(
    "Sounds/*@*",
    [](const std::string& path) -> Owned<Sound> {
      const auto [event, variant] = SplitAt(WithoutPrefix(path, "Sounds/"), '@');
      const std::vector<Layer> layers = LayersOfEvent(event, variant);
      if (layers.empty()) return nullptr;
      Owned<Sound> sound(new Sound);
      for (const Layer& layer : layers) sound->layers.push_back(ToRecording(layer));
      return sound;
    },
    engine::ResourceSource::OnAnyThread);

}  // namespace content::sounds
