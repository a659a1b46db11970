// A track piece between two straight ones, from above: ./play --demo road:LA_QRY_fork_B, or road:transition_LA_RVR_DTN.
#include "app/demos/Demo.h"
#include "content/tracks/PieceTemplates.h"
#include "content/tracks/Scheme.h"
#include "core/Timers.h"
#include "core/extensions/ImageExtensions.h"
#include "core/splines/BezierSpline.h"
#include "engine/core/Core.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Quality.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"
#include "game/race/track/Triggers.h"

using namespace engine;
using KovraEngine::TrackPiece;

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

// Triggers everything on a track piece that a passing car would trigger.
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

// Moves the camera along the road, at the height of a driver's camera.
static void Ride(Camera& camera, const content::Piece& model) {
  constexpr float height = 3, startZ = -40, length = 30, speed = 30;  // height, startZ, length: m; speed: m/s
  const Ref<Norv::Splines::BezierSpline> route = SceneObject::Create("dolly")->Add<Norv::Splines::BezierSpline>();
  route->m_Points = {{0, height, startZ}};
  for (float z = 0; z < model.length; z += length) {
    const float nextZ = std::min(z + length, model.length);
    const auto tangent = [&](float distance) {
      return Vector3(std::sin(model.Yaw(distance)), 0, std::cos(model.Yaw(distance))) * (length / 3);
    };
    const Vector3 start = route->m_Points.back(), end = model.PositionAt(nextZ, 0, height);
    route->m_Points.insert(route->m_Points.end(), {start + tangent(z), end - tangent(nextZ), end});
  }
  route->m_Modes.assign(route->m_Points.size() / 3 + 1, Norv::Splines::BezierControlPointMode::Free);
  const Ref<KovraEngine::PathFollower> rider = camera.object->Add<KovraEngine::PathFollower>();
  rider->path = route->object->Add<KovraEngine::CameraDollyPath>();
  rider->speed = speed;
  camera.object->Transform()->SetPositionAndRotation(route->m_Points.front(), {1, 0, 0, 0});
}

static const Demo road("road",
    "a piece of road from above; road:LA_QRY_fork_B, road:transition_LA_RVR_DTN;\n"
    "+FallingBridge adds an object that only some races have, and a click triggers it;\n"
    "@low shows the road as drivers see it, @ride drives along it",
    [](const std::string& choice) {
      const size_t atSign = choice.find('@');
      const size_t plus = choice.find('+');
      const std::string name = "trackPiece_" + (choice.empty() ? "LA_RVR_fork_A" : choice.substr(0, std::min(atSign, plus)));
      const std::string assetName = plus == choice.npos ? "" : choice.substr(plus + 1, atSign - plus - 1);
      const std::string view = atSign == choice.npos ? "" : choice.substr(atSign + 1);
      Timers::Instance();
      const content::Piece& model = content::ModelOf(name);
      const content::Area area = model.area;
      // The highest quality, with smooth edges.
      Quality().level = 5;
      Quality().samples = 4;
      const std::string straight = content::PieceName(area, content::Shape::Straight, /*variant=*/0);
      const Ref<TrackPiece> piece = PlacePiece(name, PlacePiece(straight, -content::ModelOf(straight).exit)->Exit->Position());
      if (name.find("transition") == name.npos) PlacePiece(straight, piece->Exit->Position());
      if (!assetName.empty()) LoadAsset(*piece, assetName);
      const Ref<PieceEvents> events = SceneObject::Create("click")->Add<PieceEvents>();
      events->piece = piece;
      events->object->Add<TriggerOnClick>()->m_Triggerables = {events};

      const Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
      camera->object->tag = "MainCamera";
      camera->farPlane = 1500;
      static Static<Owned<Material>> sky;
      sky = Material::Create("Sky");
      camera->object->Add<Skybox>()->material = sky.get();
      const content::Scheme scheme = content::SchemeOf(area, content::UsualHour(area));
      content::SetScheme(scheme, *SceneObject::Create("sun")->Add<Light>(), *sky);
      if (view == "ride") {
        Ride(*camera, model);
        return .1f;
      }
      const bool isLow = !view.empty() || !content::HasSky(area);
      camera->object->Transform()->SetPosition(isLow ? Vector3(0, 3, 10) : Vector3(-8, 30, -14));
      // PositionAt takes m along the piece, to the right of the middle of the road, and above it.
      camera->object->Transform()->LookAt(isLow ? model.PositionAt(70, 0, 2) : model.PositionAt(90, 0));
      if (assetName.empty() || !piece->resourceObjects->object->Get<MeshRenderer>(Scope::Descendants)) return .1f;
      const Bounds bounds = Norv::Extensions::ExtensionsSceneObject::GetMergedRenderBounds(piece->resourceObjects->object);
      const float cameraDistance = bounds.extents.z + 35;  // m
      camera->object->Transform()->SetPosition(model.PositionAt(bounds.center.z - cameraDistance, 0, isLow ? 3 : 16));
      camera->object->Transform()->LookAt(bounds.center);
      return .1f;
    });
