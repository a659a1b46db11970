#include "engine/core/Core.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/sound/AudioHost.h"
#include "engine/sound/Sound.h"
#include "engine/storage/Resources.h"
#include "tools/Fields.h"
#include "tools/MegabytesInUse.h"
#include "tools/readouts/Readout.h"

using namespace engine;

namespace {

// What uses memory: component types, objects and loaded assets, with buttons that release unused assets, destroy objects, or
// restart the game. Whatever remains after a restart is leaked or still referenced.
class MemoryDebug : public DeveloperPanel {
 public:
  void Draw() override;

 private:
  ENUM_IN_CLASS(Page, Components, Objects, Assets)
  void DrawComponents();
  void DrawObjects();
  void DrawAssets();
  void DrawButtons();
  void DrawPageSelection();
  Routine DestroyAll();   // destroys everything except the camera, the sound and this panel
  Routine CleanMemory();  // destroys everything, then restarts the game
  Page page = Page::Components;
  std::string search;                         // text to search for in the assets' paths
  std::vector<Ref<SceneObject>> hiddenRoots;  // hidden by the button on the page Objects
};

void LogMemory(const std::string& occasion) {
  char text[32];
  std::snprintf(text, sizeof text, ": %.1f MB in use", MegabytesInUse());
  LogInfo(occasion + text);
}

bool IsMainCamera(SceneObject& object) { return object.Get<Camera>() && object.Get<Camera>() == Camera::Main(); }

Routine MemoryDebug::DestroyAll() {
  co_await EndOfFrame();
  std::vector<Ref<SceneObject>> roots;
  for (auto& root : SceneObject::Roots()) roots.push_back(root.get());
  // Sound stays, since it can only be started once per run.
  for (auto& root : roots)
    if (root && root != object && !IsMainCamera(*root) && !root->Get<AudioHost>()) root->Destroy();
  co_await Resources::UnloadUnused();
  LogMemory("MemoryScene::Deleted All");
}

Routine MemoryDebug::CleanMemory() {
  LogMemory("MemoryScene::CleanMemory");
  co_await DestroyAll();
  LogInfo("MemoryScene::Loading Splash Scene");
  Scenes::Load("Splash");
}

void MemoryDebug::DrawComponents() {
  std::map<std::string, int> countsByClass;
  for (const Ref<Component>& component : SceneObject::AllInScenes<Component>(Inactive::Include))
    ++countsByClass[ClassName(typeid(*component))];
  ListCounts(countsByClass);
}

// Draws a row for a root object, with controls to hide and to destroy it. size: number of its components
void DrawRoot(SceneObject& root, size_t size, bool canBeDestroyed) {
  bool isOn = root.IsSwitchedOn();
  if (ImGui::Checkbox("##on", &isOn)) root.SetActive(isOn);
  ImGui::SameLine();
  const bool isDestroyed = canBeDestroyed && ImGui::SmallButton("Destroy");
  if (canBeDestroyed) ImGui::SameLine();
  ImGui::Text("%5zu  %s", size, root.name.c_str());
  if (isDestroyed) {
    root.Destroy();
    Resources::UnloadUnused();  // frees the assets that only this object has used
  }
}

// Lists the root objects with their numbers of components, the largest first.
void MemoryDebug::DrawObjects() {
  std::vector<std::pair<size_t, Ref<SceneObject>>> roots;
  for (auto& root : SceneObject::Roots())
    roots.push_back({root->All<Component>(Scope::Descendants, Inactive::Include).size(), root.get()});
  std::ranges::sort(roots, std::greater(), &std::pair<size_t, Ref<SceneObject>>::first);
  if (ImGui::Button("Hide all but the camera"))
    for (auto& [size, root] : roots)
      if (root->IsSwitchedOn() && root != object && !IsMainCamera(*root)) {
        root->SetActive(false);
        hiddenRoots.push_back(root);
      }
  ImGui::SameLine();
  if (ImGui::Button("Show them again"))
    for (auto& root : std::exchange(hiddenRoots, {}))
      if (root) root->SetActive(true);
  ImGui::BeginChild("objects", ImVec2(ImGui::GetFontSize() * 24, ImGui::GetFontSize() * 20));
  for (size_t i = 0; i < roots.size(); ++i) {
    auto& [size, root] = roots[i];
    ImGui::PushID(int(i));
    DrawRoot(*root, size, /*canBeDestroyed=*/root != object);
    ImGui::PopID();
  }
  ImGui::EndChild();
}

// Returns the size of an asset's pixels, vertices or samples; for a template, that of all its meshes; 0 for others.
size_t BytesOf(Object& asset) {
  size_t bytes = 0;
  constexpr size_t bytesPerPixel = 4;
  if (auto* picture = dynamic_cast<Texture*>(&asset))
    bytes = size_t(picture->Width()) * size_t(picture->Height()) * size_t(picture->Depth()) * bytesPerPixel;
  if (auto* mesh = dynamic_cast<Mesh*>(&asset)) bytes = mesh->vertices.size() * sizeof(Vertex) + mesh->triangles.size() * 4;
  if (auto* sound = dynamic_cast<Sound*>(&asset))
    for (const Recording& layer : sound->layers) bytes += layer.samples.size() * sizeof layer.samples[0];
  if (auto* object = dynamic_cast<SceneObject*>(&asset))
    for (const Ref<MeshRenderer>& renderer : object->All<MeshRenderer>(Scope::Descendants, Inactive::Include))
      if (renderer->mesh) bytes += BytesOf(*renderer->mesh);
  return bytes;
}

// Lists the assets that were loaded by path, the largest first.
void MemoryDebug::DrawAssets() {
  struct Asset {
    size_t bytes;
    std::string path;
    Ref<Object> object;
  };
  std::vector<Asset> assets;
  size_t bytes = 0;
  for (auto& [path, object] : Resources::AllLoaded())
    if (object && path.find(search) != path.npos) bytes += assets.emplace_back(BytesOf(*object), path, object).bytes;
  std::ranges::stable_sort(assets, std::greater(), &Asset::bytes);
  TextField("Search", search);
  ImGui::Text("%zu assets, %.1f MB", assets.size(), double(bytes) / 1e6);
  ImGui::BeginChild("assets", ImVec2(ImGui::GetFontSize() * 34, ImGui::GetFontSize() * 20));
  Ref<Object> toUnload;
  ImGuiListClipper rows;
  rows.Begin(int(assets.size()));
  while (rows.Step())
    for (int i = rows.DisplayStart; i < rows.DisplayEnd; ++i) {
      const Asset& asset = assets[size_t(i)];
      ImGui::PushID(i);
      if (ImGui::SmallButton("Unload")) toUnload = asset.object;
      ImGui::SameLine();
      ImGui::Text("%6.2f MB  %s  %s", double(asset.bytes) / 1e6, ClassName(typeid(*asset.object)).c_str(), asset.path.c_str());
      ImGui::PopID();
    }
  ImGui::EndChild();
  if (toUnload) Resources::Unload(toUnload);
}

void MemoryDebug::DrawButtons() {
  if (ImGui::Button("Unload Assets")) Resources::UnloadUnused();
  ImGui::SameLine();
  if (ImGui::Button("Destroy Everything")) StartRoutine(DestroyAll());
  ImGui::SameLine();
  if (ImGui::Button("Restart the game")) StartRoutine(CleanMemory());
}

void MemoryDebug::DrawPageSelection() {
  for (const EnumName& name : EnumNames<Page>::All()) {
    if (name.value) ImGui::SameLine();
    if (ImGui::RadioButton(std::string(name.name).c_str(), int(page) == name.value)) page = Page(name.value);
  }
}

void MemoryDebug::Draw() {
  if (BeginOverlay("memory", ImVec2(1, 0), /*extraFlags=*/0)) {
    ImGui::Text("%.1f MB in use", MegabytesInUse());
    DrawButtons();
    DrawPageSelection();
    if (page == Page::Objects) DrawObjects();
    else if (page == Page::Assets) DrawAssets();
    else DrawComponents();
  }
  ImGui::End();
}

const Readout memory("memory", &AddReadout<MemoryDebug>);

}  // namespace
