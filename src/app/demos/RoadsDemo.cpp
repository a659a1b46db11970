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

static Ref<TrackPiece> PlacePiece(const std::string& name, Vector3 at) {
  const Ref<TrackPiece> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy()->Get<TrackPiece>();
  piece->object->Transform()->SetPosition(at);
  return piece;
}

static void AddThing(TrackPiece& piece, const std::string& thing) {
  const auto* asset = piece.resourceObjects ? piece.resourceObjects->TryGetAssetByName(thing) : nullptr;
  if (!asset) throw std::invalid_argument(piece.object->name + " never has " + thing);
  piece.resourceObjects->Load({asset});
}

// Triggers everything on a track piece that a passing car would trigger.
class EventsOf : public Triggerable {
 public:
  Ref<TrackPiece> piece;
  void Trigger() override {
    Each([](auto& one) { one.Trigger(); });
  }
  void Reset() override {
    Each([](auto& one) { one.Reset(); });
  }

 private:
  template <class F> void Each(F call) {
    for (const Ref<GenericEventNode>& event : piece->object->All<GenericEventNode>(Reach::Below))
      if (event->triggerableTarget) call(*event->triggerableTarget);
    for (const auto& part : piece->object->All<KovraEngine::TriggerableSetPiece>(Reach::Below)) call(*part);
    for (const Ref<NodeTriggerer>& part : piece->object->All<NodeTriggerer>(Reach::Below)) call(*part);
  }
};

// Moves the camera along the road, at the height of a driver's camera.
static void Ride(Camera& camera, const content::Piece& model) {
  constexpr float high = 3, before = -40, step = 30, pace = 30;  // m; pace: m/s
  const Ref<Norv::Splines::BezierSpline> route = SceneObject::Create("dolly")->Add<Norv::Splines::BezierSpline>();
  route->m_Points = {{0, high, before}};
  for (float z = 0; z < model.length; z += step) {
    const float next = std::min(z + step, model.length);
    const auto ahead = [&](float at) { return Vector3(std::sin(model.Yaw(at)), 0, std::cos(model.Yaw(at))) * (step / 3); };
    const Vector3 from = route->m_Points.back(), to = model.PositionAt(next, 0, high);
    route->m_Points.insert(route->m_Points.end(), {from + ahead(z), to - ahead(next), to});
  }
  route->m_Modes.assign(route->m_Points.size() / 3 + 1, Norv::Splines::BezierControlPointMode::Free);
  const Ref<KovraEngine::PathFollower> rider = camera.object->Add<KovraEngine::PathFollower>();
  rider->path = route->object->Add<KovraEngine::CameraDollyPath>();
  rider->speed = pace;
  camera.object->Transform()->SetPositionAndRotation(route->m_Points.front(), {1, 0, 0, 0});
}

static const Demo road("road",
    "a piece of road from above; road:LA_QRY_fork_B, road:transition_LA_RVR_DTN;\n"
    "+FallingBridge adds what only some races have, and a click triggers it;\n"
    "@low shows the road as drivers see it, @ride drives along it",
    [](const std::string& choice) {
      const size_t mark = choice.find('@');
      const size_t plus = choice.find('+');
      const std::string name = "trackPiece_" + (choice.empty() ? "LA_RVR_fork_A" : choice.substr(0, std::min(mark, plus)));
      const std::string thing = plus == choice.npos ? "" : choice.substr(plus + 1, mark - plus - 1);
      const std::string view = mark == choice.npos ? "" : choice.substr(mark + 1);
      Timers::Instance();
      const content::Piece& model = content::ModelOf(name);
      const content::Area area = model.area;
      Quality().level = 5;
      Quality().samples = 4;
      const std::string plain = content::PieceName(area, content::Shape::Straight, 0);
      const Ref<TrackPiece> shown = PlacePiece(name, PlacePiece(plain, -content::ModelOf(plain).exit)->Exit->Position());
      if (name.find("transition") == name.npos) PlacePiece(plain, shown->Exit->Position());
      if (!thing.empty()) AddThing(*shown, thing);
      const Ref<EventsOf> events = SceneObject::Create("click")->Add<EventsOf>();
      events->piece = shown;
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
      camera->object->Transform()->LookAt(isLow ? model.PositionAt(70, 0, 2) : model.PositionAt(90, 0));
      if (thing.empty() || !shown->resourceObjects->object->Get<MeshRenderer>(Reach::Below)) return .1f;
      const Bounds things = Norv::Extensions::ExtensionsSceneObject::GetMergedRenderBounds(shown->resourceObjects->object);
      const float before = things.extents.z + 35;  // m
      camera->object->Transform()->SetPosition(model.PositionAt(things.center.z - before, 0, isLow ? 3 : 16));
      camera->object->Transform()->LookAt(things.center);
      return .1f;
    });
