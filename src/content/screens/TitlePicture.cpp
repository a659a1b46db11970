// The picture that the game begins with: a car at speed over a raised freeway, in the last light. It is taken at the first start,
// behind the maker's sign, and kept with the pictures of cars.
#include "content/tracks/Pieces.h"
#include "content/tracks/Scheme.h"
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
#include "game/boot/Splash.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleThumbnails;

namespace content {
namespace {

constexpr Area area = Area::RaisedFreeway;
std::string RoadName() { return PieceName(area, Shape::Straight, 2); }
std::string SkylineName() { return "Track/Skyline/" + std::to_string(int(area)); }

// The car on its road, while its picture is taken. That is the mean of many, between which the road goes by.
class TitleScene {
 public:
  TitleScene(Ref<Vehicle> car, int width, int height)
      : car(car), picture(RenderTexture::Create(width, height, 1, TextureFormat::ARGBHalf)) {
    const GlobalValues before = ShaderGlobals();
    Scheme scheme = SchemeOf(area, Hour::Dusk);
    scheme.sunWay = Euler(-7, -14, 0) * Vector3Forward;
    SetScheme(scheme, *sun, *sky);
    air = ShaderGlobals();
    ShaderGlobals() = before;
    sun->SetEnabled(false);
    LayRoad();
    Place();
    Aim(float(width) / float(height));
  }
  ~TitleScene() {
    if (root) root->Destroy();
  }
  TitleScene(const TitleScene&) = delete;
  TitleScene& operator=(const TitleScene&) = delete;

  void Draw(int i, int of) {
    constexpr float way = 1, turn = 40;  // m, and degrees of the wheels
    const float time = float(i) / float(of);
    road->Transform()->SetLocalPosition({0, 0, way * time});
    for (size_t wheel = 0; wheel < wheels.size(); ++wheel)
      car->WheelTransforms[wheel]->SetLocalRotation(wheels[wheel] * Euler(turn * time, 0, 0));
    const GlobalValues before = std::exchange(ShaderGlobals(), air);
    sun->SetEnabled(true);
    camera->again = i;
    camera->Render();
    sun->SetEnabled(false);
    ShaderGlobals() = before;
  }
  Owned<Texture> Take() { return picture->Read(); }

 private:
  Ref<MeshRenderer> Add(const Ref<SceneObject>& to, Mesh& mesh, Vector3 at) {
    const Ref<MeshRenderer> part = SceneObject::Create("part", to)->Add<MeshRenderer>();
    part->mesh = &mesh;
    part->object->Transform()->SetLocalPosition(at);
    return part;
  }
  void LayRoad() {
    for (int i = 0; i < 3; ++i) {
      const Vector3 at = piece.exit * float(i);
      Add(road, *piece.road, at)->SetSharedMaterial(asphalt.get());
      Add(road, *piece.land, at);
      Add(road, *piece.scenery, at);
    }
    Add(root, *Resources::Load<Mesh>(SkylineName()), {0, 0, carAt.z})->castsShadow = false;
  }
  void Place() {
    car->object->SetParent(root, false);
    car->object->Transform()->SetLocalPosition(carAt);
    car->object->Transform()->SetLocalRotation(Euler(0, 180, 0));
    car->object->Transform()->SetLocalScale(Vector3One);
    for (const Ref<Transform>& wheel : car->WheelTransforms) wheels.push_back(wheel->LocalRotation());
  }
  void Aim(float aspect) {
    camera->SetEnabled(false);
    camera->target = picture.get();
    camera->farPlane = 1500;
    camera->object->Add<Skybox>()->material = sky.get();
    constexpr float widthOfCar = .377f;  // half of what it takes one metre away: upright, too, all of it is seen
    camera->fieldOfView = std::max(42.f, 2 * std::atan(widthOfCar / aspect) * Rad2Deg);
    Transform& eye = *camera->object->Transform();
    eye.SetPosition(carAt + Vector3(-2.5f, .42f, -4.7f));
    eye.LookAt(carAt + Vector3(0, aspect < 1 ? 1.6f : 1.f, 0));
    eye.SetRotation(eye.Rotation() * Euler(0, 0, 3));
  }

  const Ref<Vehicle> car;
  const Piece& piece = ModelOf(RoadName());
  const Vector3 carAt = piece.Place(88, 0);
  const Ref<SceneObject> root = SceneObject::Create("Title"), road = SceneObject::Create("Road", root);
  const Ref<Light> sun = SceneObject::Create("Sun", root)->Add<Light>();
  const Ref<Camera> camera = SceneObject::Create("Camera", root)->Add<Camera>();
  const Owned<Material> sky = Material::Create("Sky"), asphalt = Material::Create("Kovra/VF_Shadows_Dual_Spec");
  const Owned<RenderTexture> picture;
  GlobalValues air;
  std::vector<Quaternion> wheels;
};

// Shows it in the image on its object, which may have any shape.
class TitlePicture : public Component {
 public:
  void AtCreation() override {
    image = object->Get<RawImage>();
    image->SetAlpha(0);
    if (Display::IsOpen()) StartRoutine(Show());  // else nobody sees it
  }
  void EachFrame() override {  // as much of it as fits: the screen may be turned
    const Ref<Texture> texture = image->GetTexture();
    if (!texture) return;
    const Vector2 size = image->rect.Size(), scale = size / Vector2(texture->Width(), texture->Height());
    const Vector2 part = scale / std::max(scale.x, scale.y);
    image->SetPart({(1 - part.x) / 2, (1 - part.y) / 2, part.x, part.y});
  }
  void AtDestruction() override {
    if (building) building->Cancel();
  }

 private:
  static int Lines() {  // without a card, more would take seconds
    return !Display::HasCard() ? 720 : std::min(Screen::Width(), Screen::Height()) <= 1080 ? 1080 : 2160;
  }

  Routine Show() {
    while (Splash::CurrentState < Splash::SplashState::SPLASH_LOGO) co_await NextFrame();  // the screen has its size
    CarThumbs::DeleteOutdatedThumbs();
    const float aspect = float(Screen::Width()) / float(Screen::Height());
    const int lines = Lines();
    const std::string file =
        Files::DataFolder() + "/CarsThumbs/title_" + (aspect < 1 ? "upright" : "wide") + std::to_string(lines) + ".png";
    if (Files::Exists(file)) {
      picture = MakeLater(1, 1, [file] { return Texture::Decode(Files::ReadAllBytes(file), file); });
      Ref<LaterTexture> later = Ref<Texture>(picture.get()).As<LaterTexture>();
      while (later->IsUnderWay()) co_await NextFrame();
    }
    if (!picture || picture->Width() == 1) {  // there is none, or it is damaged
      picture = nullptr;
      Routine take = Take(aspect < 1 ? lines : int(float(lines) * aspect), aspect < 1 ? int(float(lines) / aspect) : lines);
      co_await take;
      if (!picture) co_return;
      FileAsync::Run([pixels = picture->pixels, width = picture->Width(), height = picture->Height(), file]() mutable {
        const Owned<Texture> copy = Texture::Create(width, height);
        copy->pixels = std::move(pixels);
        Files::WriteAllBytes(file, copy->EncodePng(false, 1));
      });
    }
    image->SetTexture(picture.get());
    Tween::Fade(image, 1, .25f)->SetUnscaled();
  }

  Routine Take(int width, int height) {
    KovraEngine::Vehicles::VehicleBuildOptions options = VehicleThumbnails::BuildOptions();
    options.Environment = DLevel::eEnvironment::LosAngeles;
    building = VehicleBuilder::BuildAsync(Data_Cars::car().gtx()->defaultParts + ";Paint=paint_gloss_redatomic", options);
    const auto road = Resources::LoadAsync<SceneObject>("Development/Trackpieces/" + RoadName());
    const auto skyline = Resources::LoadAsync<Mesh>(SkylineName());
    while (!building->IsCompleted() || !road->IsDone() || !skyline->IsDone()) co_await NextFrame();
    if (!building->IsSuccess()) co_return;
    // The last one there that it needs. Compiled here, all of them would hold up the start for a second.
    while (EarlyShaders::Awaits("Kovra/VF_Shadows_CarPaint: HAS_DecalMap")) co_await NextFrame();
    TitleScene scene(building->Vehicle(), width, height);
    const int count = Display::HasCard() ? 32 : 12;
    for (int i = 0; i < count; ++i) {
      scene.Draw(i, count);
      co_await NextFrame();
    }
    picture = scene.Take();
    picture->wrap = TextureWrap::Clamp;
  }

  Ref<RawImage> image;
  VehicleBuilder::Task building;
  Owned<Texture> picture;
};
REGISTER(TitlePicture);

}  // namespace
}  // namespace content
