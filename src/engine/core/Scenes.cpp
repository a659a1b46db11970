#include "engine/core/Scenes.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

// The functions that build the scenes, by name. The map is created at the first call, since other files register their scenes
// before main().
static std::map<std::string, Scenes::Builder, std::less<>>& Builders() {
  static std::map<std::string, Scenes::Builder, std::less<>> builders;
  return builders;
}

Scenes::Registration::Registration(const char* name, Builder builder) { Builders()[name] = builder; }

struct LoadedScene {
  std::string name;
  int number;
};
static Static<std::vector<LoadedScene>> loadedScenes;                 // the active one first, then the others by age
static Static<std::vector<std::shared_ptr<SceneLoad>>> pendingLoads;  // processed one after the other
Static<Event<const std::string&>> Scenes::Loaded;

static auto FindLoaded(std::string_view name) { return std::ranges::find(loadedScenes, name, &LoadedScene::name); }

bool Scenes::Exists(std::string_view name) { return Builders().contains(name); }
std::string Scenes::Active() { return loadedScenes.empty() ? "" : loadedScenes.front().name; }

void Scenes::SetActive(std::string_view name) {
  auto found = FindLoaded(name);
  if (found == loadedScenes.end()) return LogError("the scene " + std::string(name) + " isn't loaded");
  std::rotate(loadedScenes.begin(), found, found + 1);  // moves it to the front
  world.currentScene = loadedScenes.front().number;
}

std::shared_ptr<const SceneLoad> Scenes::Load(const std::string& name, LoadMode mode) {
  const auto kind = mode == ReplaceAll ? SceneLoad::Kind::ReplaceAll : SceneLoad::Kind::Additive;
  std::shared_ptr<SceneLoad> load(new SceneLoad(name, kind));
  if (Exists(name)) pendingLoads.push_back(load);
  else {
    LogError("unknown scene: " + name);
    load->progress = 1;
  }
  return load;
}

std::shared_ptr<const SceneLoad> Scenes::Unload(const std::string& name) {
  return pendingLoads.emplace_back(new SceneLoad(name, SceneLoad::Kind::Unload));
}

// Destroys the topmost objects for which `isChosen` returns true.
template <class F> static void DestroyRoots(F isChosen) {
  std::vector<Ref<SceneObject>> chosen;
  for (auto& root : world.roots)
    if (isChosen(*root)) chosen.push_back(root.get());
  for (auto& root : chosen)
    if (root) root->Destroy();  // null if the callbacks of an earlier object have destroyed it
}

void Scenes::DestroyAllObjects() {
  constexpr int rounds = 10;  // more than one, since callbacks may create further objects; a limit, since they may do so endlessly
  for (int i = 0; i < rounds; ++i)
    DestroyRoots([](const SceneObject& root) { return root.scene != SceneObject::keptAcrossScenes; });
}

void Scenes::DestroyObjectsOf(int sceneNumber) {
  DestroyRoots([sceneNumber](const SceneObject& root) { return root.scene == sceneNumber; });
}

// Creates the scene's objects as a template, so that no callback runs yet.
void Scenes::Build(SceneLoad& load) {
  load.container = SceneObject::CreateTemplate(load.name);
  try {
    Builders().at(load.name)(load.container.get());
  } catch (...) {
    ReportException(load.container.get());
  }
}

// Moves the objects that Build has created into the world. Their callbacks run once all are there, so that they find each other.
void Scenes::Activate(SceneLoad& load) {
  if (load.kind == SceneLoad::Kind::ReplaceAll) {
    loadedScenes.clear();
    DestroyAllObjects();
  }
  const int number = ++world.lastScene;
  loadedScenes.push_back({load.name, number});
  world.currentScene = loadedScenes.front().number;
  Clock::sceneLoadTime = Clock::time;

  std::vector<Ref<SceneObject>> newRoots;
  for (auto& root : std::exchange(load.container->children, {})) {
    root->parent = nullptr;
    root->inScene = true;
    root->scene = number;
    root->transform->InvalidateWorldPose();
    newRoots.push_back(root.get());
    world.roots.push_back(std::move(root));
  }
  load.container.reset();

  for (auto& root : newRoots)
    if (root) root->UpdateComponents();
  Loaded(load.name);
}

void Scenes::Remove(const std::string& name) {
  const auto removed = FindLoaded(name);
  if (removed == loadedScenes.end()) return;
  const int number = removed->number;
  loadedScenes.erase(removed);
  if (!loadedScenes.empty()) world.currentScene = loadedScenes.front().number;
  DestroyObjectsOf(number);
}

void Scenes::AdvanceLoads() {
  if (pendingLoads.empty()) return;
  const std::shared_ptr<SceneLoad> load = pendingLoads.front();  // a copy, since callbacks may start further loads

  if (load->kind == SceneLoad::Kind::Unload) Remove(load->name);
  else if (load->container) Activate(*load);
  else {
    Build(*load);
    load->progress = SceneLoad::builtProgress;
    return;
  }
  load->progress = 1;
  std::erase(pendingLoads, load);
}
static const EveryFrame advanceLoads(&Scenes::AdvanceLoads);

}  // namespace engine
