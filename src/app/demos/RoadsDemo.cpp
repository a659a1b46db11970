// A track piece between two straight ones, from above: ./play --demo road:LA_QRY_fork_B, or road:transition_LA_RVR_DTN.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/Scheme.h"
#include "core/extensions/RenderBounds.h"
#include "core/splines/BezierSpline.h"
#include "engine/core/Core.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"
#include "game/race/track/Triggers.h"

using namespace engine;
using KovraEngine::TrackPiece, KovraEngine::TrackResources;

static Ref<TrackPiece> PlacePiece(const std::string& name, Vector3 position) {
  const Ref<TrackPiece> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy()->Get<TrackPiece>();
  piece->object->Transform()->SetPosition(position);
  return piece;
}

static void LoadAsset(TrackPiece& piece, const std::string& assetName) {
  const auto* asset = piece.resourceObjects ? piece.resourceObjects->TryGetAssetByName(assetName) : nullptr;
  if (!asset) throw std::invalid_argument(piece.object->name + " has no optional object " + assetName);
  piece.resourceObjects->Load({asset});
}

// Triggers what a passing car would trigger on a track piece: the targets of its event nodes, its moving scenery, and objects that
// event nodes find by an id (NodeTriggerer).
class PieceEvents : public Triggerable {
 public:
  Ref<TrackPiece> piece;
  void Trigger() override {
    ForEach([](auto& target) { target.Trigger(); });
  }
  void Reset() override {
    ForEach([](auto& target) { target.Reset(); });
  }

 private:
  template <class F> void ForEach(F call) {
    for (const Ref<GenericEventNode>& event : piece->object->All<GenericEventNode>(Scope::Descendants))
      if (event->triggerableTarget) call(*event->triggerableTarget);
    for (const auto& part : piece->object->All<KovraEngine::TriggerableSetPiece>(Scope::Descendants)) call(*part);
    for (const Ref<NodeTriggerer>& part : piece->object->All<NodeTriggerer>(Scope::Descendants)) call(*part);
  }
};

constexpr float cameraHeight = 3;  // m above the road, as in a race

// Lets the camera follow a Bézier curve along the middle of the road.
static void Ride(Camera& camera, const content::Piece& model) {
  constexpr float startZ = -40, sectionLength = 30;  // m
  constexpr float speed = 30;                        // m/s
  const Ref<Norv::Splines::BezierSpline> route = SceneObject::Create("dolly")->Add<Norv::Splines::BezierSpline>();
  route->m_Points = {{0, cameraHeight, startZ}};
  for (float z = 0; z < model.length; z += sectionLength) {
    const float nextZ = std::min(z + sectionLength, model.length);
    const auto tangent = [&](float distance) {
      return Vector3(std::sin(model.Yaw(distance)), 0, std::cos(model.Yaw(distance))) * (sectionLength / 3);
    };
    const Vector3 start = route->m_Points.back(), end = model.PositionAt(nextZ, 0, cameraHeight);
    route->m_Points.insert(route->m_Points.end(), {start + tangent(z), end - tangent(nextZ), end});
  }
  route->m_Modes.assign(route->m_Points.size() / 3 + 1, Norv::Splines::BezierControlPointMode::Free);
  const Ref<KovraEngine::PathFollower> rider = camera.object->Add<KovraEngine::PathFollower>();
  rider->path = route->object->Add<KovraEngine::CameraDollyPath>();
  rider->speed = speed;
  camera.object->Transform()->SetPosition(route->m_Points.front());
}

enum class RoadView { FromAbove, AsDriversSeeIt, Ride };
static RoadView ParseView(const std::string& name) {
  if (name.empty()) return RoadView::FromAbove;
  if (name == "low") return RoadView::AsDriversSeeIt;
  if (name == "ride") return RoadView::Ride;
  throw std::invalid_argument("unknown view: " + name);
}

// The parts of a choice such as "LA_RVR_S_A+FallingBridge@low".
struct RoadChoice {
  std::string piece;
  std::string optionalObject;  // "": none
  RoadView view;
};
static RoadChoice ParseRoadChoice(const std::string& text) {
  const auto [road, view] = SplitChoice(text, "LA_RVR_fork_A", "");
  const size_t plus = road.find('+');
  const std::string optionalObject = plus == road.npos ? "" : road.substr(plus + 1);
  return {"trackPiece_" + road.substr(0, plus), optionalObject, ParseView(view)};
}

// Places a piece with a straight piece before it and, unless it is a transition, another straight piece behind it.
static Ref<TrackPiece> PlaceBetweenStraights(const std::string& name, content::Area area) {
  const std::string straight = content::PieceName(area, content::Shape::Straight, /*variant=*/1);
  const Ref<TrackPiece> before = PlacePiece(straight, -content::LoadPiece(straight).exit);
  const Ref<TrackPiece> piece = PlacePiece(name, before->Exit->Position());
  const bool isTransition = name.find("transition") != name.npos;  // leads to another area
  if (!isTransition) PlacePiece(straight, piece->Exit->Position());
  return piece;
}

static Ref<Camera> MakeCamera(content::Area area) {
  const Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->farPlane = 1500;
  static Static<Owned<Material>> sky;  // static, since the skybox doesn't own its material
  sky = Material::Create("Sky");
  camera->object->Add<Skybox>()->material = sky.get();
  content::SetScheme(content::SchemeOf(area, content::UsualHour(area)), *SceneObject::Create("sun")->Add<Light>(), *sky);
  return camera;
}

// Places the camera. isLow: at cameraHeight, otherwise looking down. The positions are chosen by eye, in m. Piece::PositionAt takes
// the distance along the piece, to the right of the middle of the road, and above it.
static void AimAlongPiece(Transform& camera, const content::Piece& model, bool isLow) {
  camera.SetPosition(isLow ? Vector3(0, cameraHeight, 10) : Vector3(-8, 30, -14));
  camera.LookAt(isLow ? model.PositionAt(70, 0, 2) : model.PositionAt(90, 0));
}
static void AimAtObject(Transform& camera, const content::Piece& model, const TrackResources& optionalObjects, bool isLow) {
  const Bounds bounds = Norv::Extensions::ExtensionsSceneObject::GetMergedRenderBounds(optionalObjects.object);
  const float distance = bounds.extents.z + 35;  // m
  camera.SetPosition(model.PositionAt(bounds.center.z - distance, 0, isLow ? cameraHeight : 16));
  camera.LookAt(bounds.center);
}
static void AimCamera(Transform& camera, const content::Piece& model, TrackPiece& piece, bool isLow) {
  const Ref<TrackResources> resources = piece.resourceObjects;
  const bool hasOptionalObject = resources && resources->object->Get<MeshRenderer>(Scope::Descendants);
  if (hasOptionalObject) AimAtObject(camera, model, *resources, isLow);
  else AimAlongPiece(camera, model, isLow);
}

static const Demo road("road",
    "a piece of road from above; road:LA_QRY_fork_B, road:transition_LA_RVR_DTN;\n"
    "+FallingBridge adds an object that only some races have, and a click triggers it;\n"
    "@low shows the road as drivers see it, @ride drives along it",
    [](const std::string& text) {
      const RoadChoice choice = ParseRoadChoice(text);
      const content::Piece& model = content::LoadPiece(choice.piece);
      UseHighestQuality();
      const Ref<TrackPiece> piece = PlaceBetweenStraights(choice.piece, model.area);
      if (!choice.optionalObject.empty()) LoadAsset(*piece, choice.optionalObject);
      const Ref<PieceEvents> events = SceneObject::Create("click")->Add<PieceEvents>();
      events->piece = piece;
      events->object->Add<TriggerOnClick>()->m_Triggerables = {events};

      const Ref<Camera> camera = MakeCamera(model.area);
      if (choice.view == RoadView::Ride) Ride(*camera, model);
      else {
        const bool isTunnel = !content::HasSky(model.area);  // from above, only its roof would be visible
        const bool isLow = isTunnel || choice.view == RoadView::AsDriversSeeIt;
        AimCamera(*camera->object->Transform(), model, *piece, isLow);
      }
      return PictureAfter{.1f};
    });
