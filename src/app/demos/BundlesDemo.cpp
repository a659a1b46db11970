// Downloads, shows and unloads the asset bundles in assets/server/bundles/, such as a season's pictures: ./play --demo bundles
#include <imgui/imgui.h>
#include <set>
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Assets.h"
#include "engine/core/Core.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Template.h"
#include "game/profile/server/ServerSettings.h"
#include "server/Bundles.h"
#include "toolkit/assets/AssetBundles.h"
#include "tools/Fields.h"

using namespace engine;

namespace {

// The window of the demo.
// Buttons of each bundle:
//   Load            downloads the bundle, unless it is cached, and shows its contents on the page
//   Unload          frees the bundle's memory, but keeps its pictures on the page
//   Unload - HARD   also destroys these pictures
//   Cleanup         removes the pictures from the page
// Buttons for all bundles:
//   Unload cache                 deletes the downloaded files
//   Clear all and unload cache   also unloads all bundles and removes their pictures
class AssetBundlesTest : public DeveloperPanel {
 public:
  struct Bundle {
    AssetBundleManager::BundleSource source;
    bool isPreCached = false;  // has been downloaded, now or by an earlier run
    std::string error;
    Ref<SceneObject> container;  // contains the bundle's pictures on the page; null while none are shown
  };
  std::vector<Bundle> bundles;
  Ref<SceneObject> page;

  void AtFirstFrame() override {
    FindCachedBundles();
    oldCacheSize = AssetBundleManager::GetCacheSize();
  }
  void Draw() override {
    BeginToolWindow("Bundles");
    if (ImGui::Button("Unload cache")) UnloadCache();
    ImGui::SameLine();
    if (ImGui::Button("Clear all and unload cache")) {
      for (Bundle& bundle : bundles) {
        UnloadBundle(bundle, /*destroyInstances=*/true);
        CleanUp(bundle);
      }
      UnloadCache();
    }
    for (Bundle& bundle : bundles) {
      ImGui::PushID(&bundle);
      ImGui::Separator();
      if (AssetBundleManager::IsBundleCurrentlyLoading(bundle.source.name))
        ImGui::Text("loading bundle: %s", bundle.source.name.c_str());
      else DrawBundle(bundle);
      ImGui::PopID();
    }
    ImGui::Separator();
    DrawSize("Old Cache Size", oldCacheSize);
    DrawSize("New Cache Size", AssetBundleManager::GetCacheSize());
    ImGui::End();
  }

 private:
  static const char* Flag(bool value) { return value ? "True" : "False"; }
  static void DrawSize(const char* label, int64_t bytes) {
    ImGui::Text("%s: %lld (%.2fMB)", label, static_cast<long long>(bytes), double(bytes) / (1 << 20));
  }

  void DrawBundle(Bundle& bundle) {
    const bool isLoaded = AssetBundleManager::IsBundleLoaded(bundle.source.name);
    ImGui::Text("Bundle: %s. Loaded?: %s. Error: %s", bundle.source.name.c_str(), Flag(isLoaded), bundle.error.c_str());
    ImGui::Text("Is pre-cached (already downloaded): %s", Flag(bundle.isPreCached));
    if (isLoaded) {
      const size_t instances = bundle.container ? bundle.container->Children().size() : 0;
      ImGui::Text("Assets: %zu. Instances: %zu", AssetBundleManager::GetAssetNamesInBundle(bundle.source.name).size(), instances);
      if (ImGui::Button("Unload")) UnloadBundle(bundle, /*destroyInstances=*/false);
      ImGui::SameLine();
      if (ImGui::Button("Unload - HARD")) UnloadBundle(bundle, /*destroyInstances=*/true);
    } else if (ImGui::Button("Load")) AssetBundleManager::LoadBundle(bundle.source, To<&AssetBundlesTest::OnBundleLoaded>(this));
    if (!bundle.container) return;
    ImGui::SameLine();
    if (ImGui::Button("Cleanup")) CleanUp(bundle);
  }

  void FindCachedBundles() {
    for (Bundle& bundle : bundles) bundle.isPreCached = AssetBundleManager::IsBundleCached(bundle.source);
  }
  void UnloadCache() {
    AssetBundleManager::ClearCache();
    FindCachedBundles();
    oldCacheSize = AssetBundleManager::GetCacheSize();
  }
  void UnloadBundle(Bundle& bundle, bool destroyInstances) {
    oldCacheSize = AssetBundleManager::GetCacheSize();
    AssetBundleManager::UnloadBundle(bundle.source.name, destroyInstances);
    bundle.error.clear();
  }
  static void CleanUp(Bundle& bundle) {
    if (bundle.container) bundle.container->Destroy();
  }

  void OnBundleLoaded(const std::string& name, bool isLoaded, const std::string& error) {
    Bundle& bundle = *std::ranges::find(bundles, name, [](const Bundle& candidate) { return candidate.source.name; });
    bundle.error = error;
    bundle.isPreCached |= isLoaded;
    LogInfo("Bundle: " + name + ". Loaded?: " + Flag(isLoaded) + ". Error: " + error);
    if (isLoaded) StartRoutine(LoadBundleContent(bundle));
  }
  // Shows one asset per frame, side by side. bundle: stays valid, since the list of bundles no longer changes
  Routine LoadBundleContent(Bundle& bundle) {
    CleanUp(bundle);
    bundle.container = SceneObject::Create(bundle.source.name + " Assets", page);
    RectOf(*bundle.container).Stretch();
    float x = 0;
    for (const std::string& asset : AssetBundleManager::GetAssetNamesInBundle(bundle.source.name)) {
      if (!bundle.container) co_return;  // "Cleanup" was pressed meanwhile
      Ref<SceneObject> instance;
      if (const Ref<Texture> picture = AssetBundleManager::LoadAsset<Texture>(asset, bundle.source.name)) {
        instance = SceneObject::Create(asset, bundle.container);
        instance->Add<RawImage>()->SetTexture(picture);
        constexpr float height = 420;  // units
        const float width = height * float(picture->Width()) / float(picture->Height());
        RectOf(*instance).SetPlace(
            {.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = {x, 0}, .size = {width, height}});
        x += RectOf(*instance).Size().x + 20;
      } else if (const Ref<SceneObject> original = AssetBundleManager::LoadAsset<SceneObject>(asset, bundle.source.name))
        instance = original->Copy(bundle.container);
      LogInfo("Asset " + asset + " loaded?: " + Flag(bool(instance)));
      co_await NextFrame();
    }
  }
  int64_t oldCacheSize = 0;  // bytes in the cache before a bundle was last unloaded, or after the cache was last cleared
};

}  // namespace

// Returns the names of the folders in assets/server/bundles/.
static std::set<std::string> BundleNames() {
  constexpr std::string_view folder = "server/bundles/";
  std::set<std::string> names;
  for (const std::string& path : ListAssets(std::string(folder), /*suffix=*/"")) {
    const size_t start = path.find(folder) + folder.size();
    names.insert(path.substr(start, path.find('/', start) - start));
  }
  return names;
}

static const Demo bundles("bundles", "asset bundles that are downloaded while the game runs", [](const std::string&) {
  Ref<AssetBundlesTest> tester = SceneObject::Create("tester")->Add<AssetBundlesTest>();
  tester->page = MakeInterface();
  // The server has the bundles beside the folder of its calls, "http://localhost:…/call/".
  const std::string callUrl = Storage::ServerSettings().ServerCallURL();
  const std::string serverUrl = callUrl.substr(0, callUrl.find("call/"));
  for (const std::string& name : BundleNames()) {
    const Value bundle = server::DescribeBundle(name, serverUrl);
    tester->bundles.push_back({.source = {.name = name, .address = bundle["url"].AsText(), .hash = bundle["hash"].AsText()}});
  }
  return PictureAfter{3};
});
