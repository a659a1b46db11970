// Shows a track piece between two straight pieces:
//   ./play --demo road:LA_QRY_fork_B                       from above
//   ./play --demo road:LA_QRY_straight_B+FallingBridge     with an object that only some races have
//   ./play --demo road:transition_LA_RVR_DTN@low           as drivers see it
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

namespace {

// ---- the pieces

Ref<TrackPiece> PlacePiece(const std::string& name, Vector3 position) {
  const Ref<TrackPiece> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy()->Get<TrackPiece>();
  piece->object->Transform()->SetPosition(position);
  return piece;
}

// Places a piece at the origin, with a straight piece before it and, unless it is a transition, another straight piece after it.
Ref<TrackPiece> PlaceBetweenStraights(const std::string& name, content::Area area) {
  const std::string straight = content::PieceName(area, content::Shape::Straight, /*variant=*/1);
  PlacePiece(straight, -content::LoadPiece(straight).exit);
  const Ref<TrackPiece> piece = PlacePiece(name, Vector3Zero);
  const bool isTransition = content::ReadPieceName(name).role == content::PieceRecipe::Role::Transition;  // leads to another area
  if (!isTransition) PlacePiece(straight, piece->Exit->Position());
  return piece;
}

// Loads an extra: an object that only some races have on this piece.
void LoadExtra(TrackPiece& piece, const std::string& name) {
  const auto* asset = piece.resourceObjects ? piece.resourceObjects->TryGetAssetByName(name) : nullptr;
  if (!asset) throw std::invalid_argument(piece.object->name + " has no optional object " + name);
  piece.resourceObjects->Load({asset});
}

// Triggers what a passing car would trigger on a track piece.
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
  // Calls a function with the targets of the piece's event nodes, with its moving scenery, and with the objects that event nodes
  // find by an id.
  template <class F> void ForEach(F call) {
    for (const Ref<GenericEventNode>& event : piece->object->All<GenericEventNode>(Scope::Descendants))
      if (event->triggerableTarget) call(*event->triggerableTarget);
    for (const auto& scenery : piece->object->All<KovraEngine::TriggerableSetPiece>(Scope::Descendants)) call(*scenery);
    for (const Ref<NodeTriggerer>& target : piece->object->All<NodeTriggerer>(Scope::Descendants)) call(*target);
  }
};

// ---- camera and light. The piece begins at the origin and leads ahead (z). All positions were chosen by eye, in m.

constexpr float cameraHeight = 3;  // above the road, as in a race

Ref<Camera> MakeCameraAndLight(content::Area area) {
  const Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->farPlane = 1500;
  static Static<Owned<Material>> sky;  // static, since the skybox doesn't own its material
  sky = Material::Create("Sky");
  camera->object->Add<Skybox>()->material = sky.get();
  content::SetScheme(content::SchemeOf(area, content::UsualHour(area)), *SceneObject::Create("sun")->Add<Light>(), *sky);
  return camera;
}

// Returns the bounds of the piece's extras; nullopt if none is loaded.
std::optional<Bounds> BoundsOfExtras(const TrackPiece& piece) {
  const Ref<TrackResources> resources = piece.resourceObjects;
  if (!resources || !resources->object->Get<MeshRenderer>(Scope::Descendants)) return {};
  return Norv::Extensions::ExtensionsSceneObject::GetMergedRenderBounds(resources->object);
}

void LookAtBounds(Transform& camera, const content::Piece& model, const Bounds& bounds, float height) {
  const float distance = bounds.extents.z + 35;
  camera.SetPosition(model.PositionAt(bounds.center.z - distance, /*d=*/0, height));
  camera.LookAt(bounds.center);
}

void LookFromAbove(Transform& camera, const content::Piece& model, const std::optional<Bounds>& extras) {
  if (extras) return LookAtBounds(camera, model, *extras, /*height=*/16);
  camera.SetPosition({-8, 30, -14});
  camera.LookAt(model.PositionAt(/*z=*/90, /*d=*/0));
}

void LookLikeADriver(Transform& camera, const content::Piece& model, const std::optional<Bounds>& extras) {
  if (extras) return LookAtBounds(camera, model, *extras, cameraHeight);
  camera.SetPosition({0, cameraHeight, 10});
  camera.LookAt(model.PositionAt(/*z=*/70, /*d=*/0, /*h=*/2));
}

// Lets the camera follow a chain of Bézier curves along the middle of the road.
void Ride(Camera& camera, const content::Piece& model) {
  constexpr float startZ = -40;              // on the straight piece before
  constexpr float curveLength = 30;          // the first curve also covers the way from startZ to the piece
  constexpr float handle = curveLength / 3;  // distance of a handle from its key point
  constexpr float speed = 30;                // m/s
  const auto toHandle = [&](float z) { return Vector3(std::sin(model.Yaw(z)), 0, std::cos(model.Yaw(z))) * handle; };

  const Ref<Norv::Splines::BezierSpline> route = SceneObject::Create("dolly")->Add<Norv::Splines::BezierSpline>();
  std::vector<Vector3>& points = route->m_Points;
  points = {{0, cameraHeight, startZ}};
  for (float z = 0; z < model.length; z += curveLength) {
    const float nextZ = std::min(z + curveLength, model.length);
    const Vector3 start = points.back();
    const Vector3 end = model.PositionAt(nextZ, /*d=*/0, cameraHeight);
    points.insert(points.end(), {start + toHandle(z), end - toHandle(nextZ), end});
  }
  route->m_Modes.assign(points.size() / 3 + 1, Norv::Splines::BezierControlPointMode::Free);

  const Ref<KovraEngine::PathFollower> rider = camera.object->Add<KovraEngine::PathFollower>();
  rider->path = route->object->Add<KovraEngine::CameraDollyPath>();
  rider->speed = speed;
  camera.object->Transform()->SetPosition(points.front());
}

// ---- the demo

enum class RoadView { FromAbove, LikeADriver, Ride };
RoadView ParseView(const std::string& name) {
  if (name.empty()) return RoadView::FromAbove;
  if (name == "low") return RoadView::LikeADriver;
  if (name == "ride") return RoadView::Ride;
  throw std::invalid_argument("unknown view: " + name);
}

// The parts of a choice such as "LA_RVR_S_A+FallingBridge@low".
struct RoadChoice {
  std::string piece;
  std::string extra;  // "": none
  RoadView view;
};
RoadChoice ParseRoadChoice(const std::string& text) {
  const auto [road, view] = SplitChoice(text, /*defaultFirst=*/"LA_RVR_fork_A", /*defaultSecond=*/"");
  const size_t plus = road.find('+');
  const std::string extra = plus == road.npos ? "" : road.substr(plus + 1);
  return {.piece = "trackPiece_" + road.substr(0, plus), .extra = extra, .view = ParseView(view)};
}

PictureAfter Begin(const std::string& text) {
  const RoadChoice choice = ParseRoadChoice(text);
  const content::Piece& model = content::LoadPiece(choice.piece);
  UseHighestQuality();
  const Ref<TrackPiece> piece = PlaceBetweenStraights(choice.piece, model.area);
  if (!choice.extra.empty()) LoadExtra(*piece, choice.extra);

  const Ref<PieceEvents> events = SceneObject::Create("click")->Add<PieceEvents>();
  events->piece = piece;
  events->object->Add<TriggerOnClick>()->m_Triggerables = {events};

  const Ref<Camera> camera = MakeCameraAndLight(model.area);
  Transform& cameraTransform = *camera->object->Transform();
  const bool isInTunnel = !content::HasSky(model.area);  // from above, only its roof would be visible
  if (choice.view == RoadView::Ride) Ride(*camera, model);
  else if (choice.view == RoadView::LikeADriver || isInTunnel) LookLikeADriver(cameraTransform, model, BoundsOfExtras(*piece));
  else LookFromAbove(cameraTransform, model, BoundsOfExtras(*piece));
  return PictureAfter{.1f};
}

const Demo demo("road",
    "a piece of road from above; road:LA_QRY_fork_B, road:transition_LA_RVR_DTN;\n"
    "+FallingBridge adds an object that only some races have, and a click triggers it;\n"
    "@low shows the road as drivers see it, @ride drives along it",
    &Begin);

}  // namespace
