// Downloads, shows and unloads the asset bundles in assets/server/bundles/, such as a season's pictures: ./play --demo bundles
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

enum class Pictures { Keep, Destroy };  // what happens to the pictures on the page when their bundle is unloaded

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
    if (ImGui::Button("Clear all and unload cache")) ClearAll();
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
  // ---- the window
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
      if (ImGui::Button("Unload")) UnloadBundle(bundle, Pictures::Keep);
      ImGui::SameLine();
      if (ImGui::Button("Unload - HARD")) UnloadBundle(bundle, Pictures::Destroy);
    } else if (ImGui::Button("Load")) AssetBundleManager::LoadBundle(bundle.source, To<&AssetBundlesTest::OnBundleLoaded>(this));
    if (!bundle.container) return;
    ImGui::SameLine();
    if (ImGui::Button("Cleanup")) CleanUp(bundle);
  }

  // ---- what the buttons do
  void FindCachedBundles() {
    for (Bundle& bundle : bundles) bundle.isPreCached = AssetBundleManager::IsBundleCached(bundle.source);
  }
  void ClearAll() {
    for (Bundle& bundle : bundles) {
      UnloadBundle(bundle, Pictures::Destroy);
      CleanUp(bundle);
    }
    UnloadCache();
  }
  void UnloadCache() {
    AssetBundleManager::ClearCache();
    FindCachedBundles();
    oldCacheSize = AssetBundleManager::GetCacheSize();
  }
  void UnloadBundle(Bundle& bundle, Pictures pictures) {
    oldCacheSize = AssetBundleManager::GetCacheSize();
    AssetBundleManager::UnloadBundle(bundle.source.name, /*destroyInstances=*/pictures == Pictures::Destroy);
    bundle.error.clear();
  }
  static void CleanUp(Bundle& bundle) {
    if (bundle.container) bundle.container->Destroy();
  }

  // ---- the page
  void OnBundleLoaded(const std::string& name, bool isLoaded, const std::string& error) {
    Bundle& bundle = *std::ranges::find(bundles, name, [](const Bundle& candidate) { return candidate.source.name; });
    bundle.error = error;
    bundle.isPreCached |= isLoaded;
    LogInfo("Bundle: " + name + ". Loaded?: " + Flag(isLoaded) + ". Error: " + error);
    if (isLoaded) StartRoutine(LoadBundleContent(bundle));
  }
  // Shows the bundle's assets, one per frame. bundle: stays valid, since the list of bundles no longer changes
  Routine LoadBundleContent(Bundle& bundle) {
    CleanUp(bundle);
    bundle.container = SceneObject::Create(bundle.source.name + " Assets", page);
    RectOf(*bundle.container).Stretch();
    float x = 0;  // left edge of the next picture
    for (const std::string& asset : AssetBundleManager::GetAssetNamesInBundle(bundle.source.name)) {
      if (!bundle.container) co_return;  // "Cleanup" was pressed meanwhile
      Ref<SceneObject> instance;
      if (const Ref<Texture> picture = AssetBundleManager::LoadAsset<Texture>(asset, bundle.source.name)) {
        instance = AddPicture(bundle.container, asset, picture, x);
        x += RectOf(*instance).Size().x + /*gap=*/20;
      } else if (const Ref<SceneObject> original = AssetBundleManager::LoadAsset<SceneObject>(asset, bundle.source.name))
        instance = original->Copy(bundle.container);
      LogInfo("Asset " + asset + " loaded?: " + Flag(bool(instance)));
      co_await NextFrame();
    }
  }
  // Adds a picture at the lower edge of the page. x: its left edge
  static Ref<SceneObject> AddPicture(Ref<SceneObject> container, const std::string& name, Ref<Texture> texture, float x) {
    constexpr float height = 420;  // units
    const float width = height * float(texture->Width()) / float(texture->Height());
    const Ref<SceneObject> picture = SceneObject::Create(name, container);
    picture->Add<RawImage>()->SetTexture(texture);
    RectOf(*picture).SetPlace(
        {.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = {x, 0}, .size = {width, height}});
    return picture;
  }

  int64_t oldCacheSize = 0;  // bytes in the cache before a bundle was last unloaded, or after the cache was last cleared
};

// Returns the names of the folders in assets/server/bundles/.
std::set<std::string> BundleNames() {
  constexpr std::string_view folder = "server/bundles/";
  std::set<std::string> names;
  for (const std::string& path : ListAssets(folder, /*suffix=*/"")) {
    const std::string pathInFolder = path.substr(folder.size());  // "winter/SpecialEvent_Background.jpg"
    names.insert(pathInFolder.substr(0, pathInFolder.find('/')));
  }
  return names;
}

// Returns the address of the game server, such as "http://127.0.0.1:40123/".
std::string ServerUrl() {
  const std::string callUrl = Storage::ServerSettings().ServerCallURL();  // "http://127.0.0.1:40123/call/v6/"
  return callUrl.substr(0, callUrl.find("call/"));
}

PictureAfter Begin(const std::string&) {
  const Ref<AssetBundlesTest> tester = SceneObject::Create("tester")->Add<AssetBundlesTest>();
  tester->page = MakeInterface();
  const std::string serverUrl = ServerUrl();
  for (const std::string& name : BundleNames()) {
    const Value bundle = server::DescribeBundle(name, serverUrl);
    tester->bundles.push_back({.source = {.name = name, .address = bundle["url"].AsText(), .hash = bundle["hash"].AsText()}});
  }
  return PictureAfter{3};
}

const Demo demo("bundles", "asset bundles that are downloaded while the game runs", &Begin);

}  // namespace
