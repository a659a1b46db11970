// Makes sounds from their paths: finds the recipe of an event and makes its recordings.
#include <algorithm>
#include <charconv>
#include <cmath>
#include "content/PathParts.h"
#include "content/sounds/Recipes.h"
#include "engine/storage/ResourceMaker.h"

using engine::Owned, engine::Recording, engine::Sound;

namespace content::sounds {

// ---- the recordings of a recipe

namespace {
// The recordings that a kind of sound needs: one for each strength, and on each road surface if it depends on that.
struct RecordingPlan {
  std::vector<float> strengths = {1};  // 0 to 1; in between, the mixer blends the two nearest recordings
  float strengthRange = 0;             // dB by which a sound of strength 0 is softer than one of strength 1
  bool dependsOnSurface = false;
};
}  // namespace

static RecordingPlan PlanFor(Kind kind) {
  switch (kind) {
    case Kind::Force: return {.strengths = {.15f, .5f, 1}, .strengthRange = 15};  // even a light hit is audible
    case Kind::Speed:
    case Kind::Around: return {.strengths = {.1f, 1}, .strengthRange = 5};
    case Kind::Surface: return {.dependsOnSurface = true};
    case Kind::Slide: return {.strengths = {.15f, deepestSlide}, .dependsOnSurface = true};
    default: return {};
  }
}

// strength: 0 to 1; surface: road surface or area, "" if the sound doesn't depend on it
static Layer MakeLayer(const Recipe& recipe, int take, float strength, std::string_view surface) {
  SoundBuilder builder(recipe.event, take, {.isStereo = IsStereo(recipe.kind), .strength = strength, .surface = surface});
  recipe.make(builder);
  RemoveRumble(builder.clip);
  if (!builder.clip.loops) {
    TrimEnd(builder.clip);
    FadeEnds(builder.clip, {.in = .0005f, .out = .02f});
  }
  SetLoudness(builder.clip, recipe.loudness - PlanFor(recipe.kind).strengthRange * (1 - strength));
  return {.clip = std::move(builder.clip), .blendValue = strength, .switchValue = std::string(surface)};
}

static std::vector<Layer> MakeLayers(const Recipe& recipe, int take) {
  const RecordingPlan plan = PlanFor(recipe.kind);
  std::vector<std::string_view> switchValues{""};
  if (plan.dependsOnSurface) switchValues.assign(surfaces.begin(), surfaces.end());
  std::vector<Layer> layers;
  for (std::string_view surface : switchValues)
    for (float strength : plan.strengths) layers.push_back(MakeLayer(recipe, take, strength, surface));
  return layers;
}

// ---- the recordings of an event

static const Recipe* FindRecipe(std::string_view event) {
  for (std::span<const Recipe> recipes : AllRecipes())
    for (const Recipe& recipe : recipes)
      if (recipe.event == event) return &recipe;
  return nullptr;
}

static int ParseTake(const std::string& text) {
  int take = 0;
  std::from_chars(text.data(), text.data() + text.size(), take);
  return take;
}

// variant: for engines the group of cars in car.tsv, such as "PF_GroupV8"; for ambient sounds the area; for all others the number
// of a take. Returns an empty list for an unknown event.
static std::vector<Layer> LayersOf(const std::string& event, const std::string& variant) {
  constexpr std::string_view engineFolder = "Eng/", groupPrefix = "PF_Group";
  if (event.starts_with(engineFolder))
    return MakeEngineSound(WithoutPrefix(variant, groupPrefix), WithoutPrefix(event, engineFolder));
  if (event.starts_with("Music/")) return MakeMusic(event, ParseTake(variant));

  const Recipe* const recipe = FindRecipe(event);
  if (!recipe) return {};
  if (recipe->kind == Kind::Place) return {MakeLayer(*recipe, /*take=*/0, /*strength=*/1, /*surface=*/variant)};
  return MakeLayers(*recipe, ParseTake(variant));
}

// ---- the resource

static int16_t ToInteger(float sample) { return int16_t(std::lround(std::clamp(sample, -1.f, 1.f) * 32767)); }

static Recording ToRecording(const Layer& layer) {
  const Clip& clip = layer.clip;
  const int channels = clip.IsStereo() ? 2 : 1;
  Recording recording{.channels = channels,
      .loops = clip.loops,
      .blendValue = layer.blendValue,
      .switchValue = layer.switchValue,
      .revolutions = layer.revolutions,
      .introductionSeconds = layer.introductionSeconds};
  recording.samples.reserve(clip.left.size() * size_t(channels));
  for (size_t i = 0; i < clip.left.size(); ++i) {
    recording.samples.push_back(ToInteger(clip.left[i]));
    if (clip.IsStereo()) recording.samples.push_back(ToInteger(clip.right[i]));
  }
  return recording;
}

// Paths are "Sounds/EVENT@VARIANT"; the event may contain slashes.
static const engine::ResourceMaker maker(
    "Sounds/*@*",
    [](const std::string& path) -> Owned<Sound> {
      const auto [event, variant] = SplitAt(WithoutPrefix(path, "Sounds/"), '@');
      const std::vector<Layer> layers = LayersOf(event, variant);
      if (layers.empty()) return nullptr;
      Owned<Sound> sound(new Sound);
      for (const Layer& layer : layers) sound->layers.push_back(ToRecording(layer));
      return sound;
    },
    engine::ResourceSource::OnAnyThread);

}  // namespace content::sounds
