// Any stretch of road between two plain ones, from above: ./play --demo road:LA_QRY_fork_B, or road:transition_LA_RVR_DTN.
#include "app/demos/Demo.h"
#include "content/tracks/Pieces.h"
#include "content/tracks/Scheme.h"
#include "core/extensions/ImageExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Quality.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "race/track/TrackPiece.h"
#include "race/track/TrackResources.h"

using namespace engine;
using KovraEngine::TrackPiece;

static Vector3 Lay(const std::string& name, Vector3 at, const std::string& thing = "") {
  const Ref<TrackPiece> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy()->Get<TrackPiece>();
  piece->object->Transform()->SetPosition(at);
  if (!thing.empty()) {
    const auto* asset = piece->resourceObjects ? piece->resourceObjects->TryGetAssetByName(thing) : nullptr;
    if (!asset) throw std::invalid_argument(name + " never has " + thing);
    piece->resourceObjects->Load({asset});
  }
  return piece->Exit->Position();
}

static const Demo road("road",
    "a stretch of road from above: road:LA_QRY_fork_B, road:transition_LA_RVR_DTN; with +FallingBridge what only some races "
    "have on it; with @low as drivers see it",
    [](const std::string& choice) {
      const size_t mark = choice.find('@');
      const size_t plus = choice.find('+');
      const std::string name = "trackPiece_" + (choice.empty() ? "LA_RVR_fork_A" : choice.substr(0, std::min(mark, plus))),
                        thing = plus == choice.npos ? "" : choice.substr(plus + 1, mark - plus - 1);
      const content::Piece& model = content::ModelOf(name);
      const content::Area area = model.area;
      Quality().level = 5;
      Quality().samples = 4;
      const std::string plain = content::PieceName(area, content::Shape::Straight, 0);
      const Vector3 end = Lay(name, Lay(plain, -content::ModelOf(plain).exit), thing);
      if (name.find("transition") == name.npos) Lay(plain, end);

      const Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
      camera->object->tag = "MainCamera";
      camera->farPlane = 1500;
      static Static<Owned<Material>> sky;
      sky = Material::Create("Sky");
      camera->object->Add<Skybox>()->material = sky.get();
      const content::Scheme scheme = content::SchemeOf(area, content::UsualHour(area));
      content::SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
      const bool isLow = mark != choice.npos || !content::HasSky(area);
      camera->object->Transform()->SetPosition(isLow ? Vector3(0, 3, 10) : Vector3(-8, 30, -14));
      camera->object->Transform()->LookAt(isLow ? model.Place(70, 0, 2) : model.Place(90, 0));
      if (thing.empty()) return .1f;
      const Bounds shown =
          Norv::Extensions::ExtensionsSceneObject::GetMergedRenderBounds(SceneObject::Find(name + "(Clone)/resources"));
      const float before = shown.extents.z + 35;  // m
      camera->object->Transform()->SetPosition(model.Place(shown.center.z - before, 0, isLow ? 3 : 16));
      camera->object->Transform()->LookAt(shown.center);
      return .1f;
    });
