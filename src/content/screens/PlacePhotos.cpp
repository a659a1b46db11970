// Places as they look in races: road, landmarks, sky and light, without cars. Each is taken once, beside the game, and kept with the
// pictures of cars; until then the drawn place on which it lies is seen.
#include <set>
#include <span>
#include "content/pictures/Painted.h"
#include "content/tracks/Pieces.h"
#include "content/tracks/Scheme.h"
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/EarlyShaders.h"
#include "engine/render/LaterTexture.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/Resources.h"
#include "engine/window/Screen.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleThumbnails;

namespace content {
namespace {

// The name is what Find looks for, and it goes into the name of the picture's file. Area, hour and
// variant don't, so a picture already stored stays in use when they change.
struct View {
  std::string_view place;
  Area area;
  Hour hour;
  int variant;  // of the straight road there
};
// ThinkAhead takes only these, "river" to "quarry", so the order of the table matters.
constexpr size_t ofTracks = 6;  // the first ones: races are loaded behind them
constexpr View views[] = {
    {"river", Area::River, Hour::Dusk, 2},
    {"docks", Area::Docks, Hour::HighCloud, 2},
    {"mountain", Area::Mountain, Hour::Snow, 2},
    {"downtown", Area::Downtown, Hour::Night, 2},
    {"inferno", Area::Industry, Hour::Smog, 2},
    {"quarry", Area::Quarry, Hour::Day, 2},
    {"ridge", Area::Mountain, Hour::Twilight, 1},
    {"endurance", Area::RaisedFreeway, Hour::Day, 2},
    {"icefury", Area::Ice, Hour::Twilight, 1},
    {"convoy", Area::Freeway, Hour::Day, 2},
    {"rampage", Area::Downtown, Hour::Dusk, 1},
    {"icerush", Area::Ice, Hour::Frost, 2},
    {"proving", Area::Docks, Hour::Dusk, 1},
};
// The result points into the constant table, so it stays valid and can be compared by address, as
// Wish does.
const View* Find(std::string_view place) {
  const auto* found = std::ranges::find(views, place, &View::place);
  return found == std::end(views) ? nullptr : found;
}
constexpr const char* lastShader = "Surface: SNOW";  // of all that they need

std::string RoadOf(const View& view) { return PieceName(view.area, Shape::Straight, view.variant); }
std::string SkylineOf(const View& view) { return "Track/Skyline/" + std::to_string(int(view.area)); }

// A place while its picture is taken. In between nobody else sees it.
class PlaceScene {
 public:
  PlaceScene(const View& view, int width, int height)
      : piece(ModelOf(RoadOf(view))), picture(RenderTexture::Create(width, height, 1, TextureFormat::ARGBHalf)) {
    // SetScheme also writes the global shader values. They are kept in air for Draw, and the
    // game's own are put back at once.
    const GlobalValues before = ShaderGlobals();
    SetScheme(SchemeOf(view.area, view.hour), *sun, *sky);
    air = ShaderGlobals();
    ShaderGlobals() = before;
    // Straight pieces laid end to end: each starts at the exit of the one before, which needs no
    // turning.
    for (int i = 0; i < 4; ++i) {
      const Vector3 at = piece.exit * float(i);
      Add(*piece.road, at)->SetSharedMaterial(asphalt.get());
      Add(*piece.land, at);
      Add(*piece.scenery, at);
    }
    const Vector3 eye = piece.Place(10, 0, 1.1f);
    Add(*Resources::Load<Mesh>(SkylineOf(view)), {0, 0, eye.z})->castsShadow = false;
    // Draws only when Draw calls it.
    camera->SetEnabled(false);
    camera->target = picture.get();
    camera->farPlane = 1500;
    camera->object->Add<Skybox>()->material = sky.get();
    const bool isUpright = height > width;
    // The angle is that of the height: 62 degrees at 9:16 are about 37 across, and 42 at 16:9 are
    // about 69.
    camera->fieldOfView = isUpright ? 62 : 42;
    camera->object->Transform()->SetPosition(eye);  // as low as that of the cars' pictures, which stand before it
    camera->object->Transform()->SetRotation(isUpright ? Euler(4, 0, 0) : Euler(-1.5f, -14, 0));
    // Taking a picture lasts many frames, in which the scene may change.
    root->KeepAcrossScenes();
    root->SetActive(false);
  }
  // Runs before the members are released, so the materials and the picture still exist here.
  ~PlaceScene() {
    if (root) root->Destroy();
  }
  PlaceScene(const PlaceScene&) = delete;
  PlaceScene& operator=(const PlaceScene&) = delete;

  // again counts the draws of one picture from 0. The global values are swapped and the root is
  // switched on for this call alone; otherwise the game would get this light, and the sun would
  // keep IsCalm from being true.
  void Draw(int again) {
    const GlobalValues before = std::exchange(ShaderGlobals(), air);
    root->SetActive(true);
    camera->again = again;
    camera->Render();
    root->SetActive(false);
    ShaderGlobals() = before;
  }
  Owned<Texture> Take() { return picture->Read(); }

 private:
  Ref<MeshRenderer> Add(Mesh& mesh, Vector3 at) {
    const Ref<MeshRenderer> part = SceneObject::Create("part", root)->Add<MeshRenderer>();
    part->mesh = &mesh;
    part->object->Transform()->SetLocalPosition(at);
    return part;
  }

  const Piece& piece;
  // Must stay before sun and camera, which are created under it: members are made in this order.
  const Ref<SceneObject> root = SceneObject::Create("Place");
  const Ref<Light> sun = SceneObject::Create("Sun", root)->Add<Light>();
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  const Owned<Material> sky = Material::Create("Sky"), asphalt = Material::Create("Kovra/VF_Shadows_Dual_Spec");
  const Owned<RenderTexture> picture;
  GlobalValues air;
};

// Takes one picture after the other, while nothing else is drawn than the interface.
class PlacePhotographer : public MonoSingleton<PlacePhotographer>::Default {
 public:
  // none: there is no such place, or its picture is still to be taken
  Ref<Texture> Show(const std::string& place, bool isUpright) {
    const View* view = Find(place);
    if (!view) return nullptr;
    const Wish wish{view, isUpright};
    if (const auto known = shown.find(wish); known != shown.end()) return known->second.get();
    // A wish stays in the list until its file is written, so a half-written file is neither read
    // nor taken for a broken one.
    if (std::ranges::count(waiting, wish)) return nullptr;
    if (!IsMissing(wish)) return (shown[wish] = Read(FileOf(wish))).get();
    // Each is taken once in a run, even if its file couldn't be stored; else it would be taken
    // again and again.
    if (tried.contains(wish)) return nullptr;
    waiting.push_back(wish);
    if (!working) working = StartRoutine(Work());
    return nullptr;
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  using Wish = std::pair<const View*, bool>;  // whether it is upright

  static int Lines() { return Display::HasCard() ? 900 : 720; }
  // "river", upright and with a card, becomes "place_river_upright900.png". With the lines in the
  // name, pictures of another size aren't mistaken for it.
  static std::string FileOf(const Wish& wish) {
    return Files::DataFolder() + "/CarsThumbs/place_" + std::string(wish.first->place) + (wish.second ? "_upright" : "_wide") +
        std::to_string(Lines()) + ".png";
  }
  static bool IsMissing(const Wish& wish) { return VehicleThumbnails::DeleteIfBroken(FileOf(wish)); }
  // Gives a texture of 1 by 1 until the file is decoded; PlacePhoto::Find knows by the width that
  // it isn't there yet.
  static Owned<Texture> Read(const std::string& file) {
    return MakeLater(1, 1,
        [file]() -> Owned<Texture> { return Files::Exists(file) ? Texture::Decode(Files::ReadAllBytes(file), file) : nullptr; });
  }
  static bool IsCalm() {
    const Ref<UIScreenBase> loading = UIScreenManager::GetLoadingScreen();
    return Camera::Running().empty() && Light::Running().empty() && !(loading && loading->object->IsActive());
  }

  // Once all that was asked for is there, those follow that the next races are loaded behind.
  void ThinkAhead() {
    for (const View& view : std::span(views).first(ofTracks)) {
      const Wish wish{&view, Screen::Height() > Screen::Width()};
      // Adds one at a time, so that what Show asks for meanwhile comes right after it. With none
      // left the list stays empty, which ends Work.
      if (!tried.contains(wish) && IsMissing(wish)) return waiting.push_back(wish);
    }
  }

  Routine Work() {
    for (; !waiting.empty(); waiting.empty() ? ThinkAhead() : void()) {
      // A copy, since Show may add to the list during the wait and move its elements.
      const Wish wish = waiting.front();
      Routine take = Take(wish);
      co_await take;
      tried.insert(wish);
      std::erase(waiting, wish);
    }
    working = nullptr;
  }

  Routine Take(Wish wish) {
    const View& view = *wish.first;
    while (!IsCalm() || EarlyShaders::Awaits(lastShader)) co_await NextFrame();
    // Loaded ahead, as PlaceScene asks for both at once in its constructor.
    const auto road = Resources::LoadAsync<SceneObject>("Development/Trackpieces/" + RoadOf(view));
    const auto skyline = Resources::LoadAsync<Mesh>(SkylineOf(view));
    while (!road->IsDone() || !skyline->IsDone()) co_await NextFrame();
    // 900 lines give 1600 by 900, and 720 give 1280 by 720; upright ones swap the two.
    const int lines = Lines(), width = lines * 16 / 9;
    // Without a card each takes the processor long: some frames pass in between.
    const int count = Display::HasCard() ? 16 : 6, rest = Display::HasCard() ? 1 : 10;
    std::shared_ptr<Texture> picture;
    // If a race or a loading screen comes in between, the draws so far are dropped with their
    // scene, and all begins anew once it is calm.
    while (!picture) {
      while (!IsCalm()) co_await NextFrame();
      PlaceScene scene(view, wish.second ? lines : width, wish.second ? width : lines);
      for (int i = 0; i < count && IsCalm(); ++i) {
        scene.Draw(i);
        if (i == count - 1) picture = scene.Take();
        for (int frame = 0; frame < rest; ++frame) co_await NextFrame();
      }
    }
    // Encoding and writing go on aside. The routine still waits for them, as the wish may leave
    // the list only when the file is complete.
    const auto written =
        FileAsync::Run([picture, file = FileOf(wish)] { Files::WriteAllBytes(file, picture->EncodePng(false, 1)); });
    while (!written->IsDone()) co_await NextFrame();
  }

  std::map<Wish, Owned<Texture>> shown;
  std::vector<Wish> waiting;
  std::set<Wish> tried;
  Ref<RunningRoutine> working;
};

// Lies on a drawn place, and shows the same one as it is.
class PlacePhoto : public Component {
 public:
  void AtCreation() override {
    image = object->Get<RawImage>();
    image->SetAlpha(0);
  }
  void EachFrame() override {
    const Vector2 size = image->rect.Size();
    if (!Display::IsOpen() || size.x <= 0 || size.y <= 0) return;
    const bool isUpright = size.y > size.x;
    // Another place, or a turned rectangle, needs another photo: all starts over with the drawn
    // place in view.
    if (std::string drawn = Drawn(); drawn != place || isUpright != wasUpright) {
      place = std::move(drawn);
      wasUpright = isUpright;
      waited = 0;
      image->SetTexture(nullptr);
      // A fade still under way would make the image visible again.
      Tween::KillAll(image);
      image->SetAlpha(0);
    }
    if (!image->GetTexture() && IsInView()) Find();
    if (image->GetTexture()) Fit(size);
  }

 private:
  // An empty name means that no place is known there, and Find then asks for nothing.
  std::string Drawn() const {
    const Ref<SceneObject> below = object->Parent();
    if (const Ref<Image> sprite = below->Get<Image>()) return PlaceOn(sprite->Sprite());
    const Ref<RawImage> picture = below->Get<RawImage>();
    return picture && picture->GetTexture() ? PlaceOn(picture->GetTexture()->name) : "";
  }
  bool IsInView() const {  // of a list that scrolls sideways most isn't
    const Affine toScreen = image->rect.ToScreen();
    return toScreen(image->rect.Rect().max).x > 0 && toScreen(image->rect.Rect().min).x < float(Screen::Width());
  }
  void Find() {
    const Ref<PlacePhotographer> photographer = PlacePhotographer::Instance();
    const Ref<Texture> photo = photographer && !place.empty() ? photographer->Show(place, wasUpright) : nullptr;
    ++waited;
    if (!photo || photo->Width() == 1) return;
    image->SetTexture(photo);
    // Ready at the first try, it appears at once; later it fades in, even while the game's time
    // stands still.
    if (waited == 1) image->SetAlpha(1);
    else Tween::Fade(image, 1, .25f)->SetUnscaled();
  }
  void Fit(Vector2 size) {  // as much of it as has the shape of its rectangle
    const Vector2 scale = size / Vector2(image->GetTexture()->Width(), image->GetTexture()->Height());
    // A photo of 1600 by 900 in a square of 400: the scales are .25 and .444, so the part is .5625
    // wide and 1 high, and begins at .219.
    const Vector2 part = scale / std::max(scale.x, scale.y);
    image->SetPart({(1 - part.x) / 2, (1 - part.y) / 2, part.x, part.y});
  }

  Ref<RawImage> image;
  std::string place;
  bool wasUpright = false;
  int waited = 0;
};
REGISTER(PlacePhoto);

}  // namespace
}  // namespace content
