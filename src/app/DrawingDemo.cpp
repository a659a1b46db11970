// Scenes of a race, to judge light, surfaces, effects and weather by.
#include "app/Demo.h"
#include "content/cars/CarMaker.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/TrackMaker.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"

using namespace engine;
using namespace content;

namespace {

// A row of pieces of road in the world, with one driving line through them.
class Course {
 public:
  // Each letter picks a Shape by its distance from 'a', so "acb" gives 0, 2 and 1. Each piece has
  // its own seed: with seed 1, the first three use 100, 101 and 102.
  Course(Area area, const std::string& shapes, int seed) {
    Vector3 end(0);
    for (size_t i = 0; i < shapes.size(); ++i) {
      Piece& piece = pieces.emplace_back(MakePiece(area, Shape(shapes[i] - 'a'), uint32_t(seed * 100) + uint32_t(i)));
      origins.push_back(end);
      auto object = SceneObject::Create("piece " + std::to_string(i));
      object->Transform()->SetPosition(end);
      for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) object->Add<MeshRenderer>()->mesh = mesh;
      // The nodes count from their piece's origin, so that origin is added to bring them into the
      // world. Nodes with other set are left out.
      for (TrackNode node : piece.line)
        if (!node.other) node.position += end, line.push_back(node);
      end += piece.exit;
    }
  }

  // Place and direction at a distance along z.
  TrackNode Along(float z) const {
    // Finds the nodes around z. Starting at 1 leaves a node before it, and the loop ends at the
    // last one, so a z beyond either end is extrapolated from the outermost pair. The line needs
    // at least two nodes, with rising z.
    size_t i = 1;
    while (i + 1 < line.size() && line[i].position.z < z) ++i;
    const TrackNode &a = line[i - 1], &b = line[i];
    const float gap = b.position.z - a.position.z, t = (z - a.position.z) / gap, t2 = t * t, t3 = t2 * t;
    // Scales both tangents to a z component of gap, which makes z grow evenly with t in the cubic
    // below. With nodes at 100 and 120, z = 105 gives t = 0.25, and the result is at 105 again.
    const Vector3 p = a.position, q = b.position, u = a.forward / a.forward.z * gap, v = b.forward / b.forward.z * gap;
    TrackNode node = a;
    node.position = p * (2 * t3 - 3 * t2 + 1) + u * (t3 - 2 * t2 + t) + q * (3 * t2 - 2 * t3) + v * (t3 - t2);
    node.forward = Normalized(p * (6 * t2 - 6 * t) + u * (3 * t2 - 4 * t + 1) + q * (6 * t - 6 * t2) + v * (3 * t2 - 2 * t));
    return node;
  }

  Vector3 LampsAt(Vector3 place) const {
    size_t i = 0;
    while (i + 1 < pieces.size() && place.z > origins[i + 1].z) ++i;
    return LampLight(pieces[i].lamps, place + Vector3Up - origins[i], Vector3Up) * 0.7f;
  }

 private:
  std::vector<Piece> pieces;
  std::vector<Vector3> origins;
  std::vector<TrackNode> line;
};

void Begin(const std::string&) {
  // Static, since the renderers still need these meshes after Begin has returned.
  static Course course(Area::River, "acbaaaaa", 1);
  static Owned<Mesh> skyline = MakeSkyline(Area::River, 1);
  static Car car = MakeCar("challenger1970", CarClass::Muscle, 3);
  static Owned<Mesh> body = MakeWholeCar(car);
  const TrackNode at = course.Along(425);
  auto object = SceneObject::Create("car");
  object->Add<MeshRenderer>()->mesh = body.get();
  object->Transform()->SetPositionAndRotation(at.position, LookRotation(at.forward) * Euler(0, -34, 0));
  auto far = SceneObject::Create("skyline");
  auto r = far->Add<MeshRenderer>();
  r->mesh = skyline.get(), r->castsShadow = false;
  far->Transform()->SetPosition(at.position);

  auto eye = SceneObject::Create("camera");
  auto camera = eye->Add<Camera>();
  camera->fieldOfView = 52, camera->farPlane = 4500;
  // The offsets follow the road, not the car, which is turned by another -34: the camera stands
  // 7.4 behind the car and looks at a point 4 ahead of it.
  const Vector3 place = at.position + LookRotation(at.forward) * Vector3(1.6f, 1.8f, -7.4f);
  eye->Transform()->SetPosition(place);
  eye->Transform()->LookAt(at.position + LookRotation(at.forward) * Vector3(-1.2f, 1, 4));
  static Owned<Material> sky = Material::Create("Sky");
  eye->Add<Skybox>()->material = sky.get();
  SetScheme(SchemeOf(Area::River, UsualHour(Area::River)), *SceneObject::Create("sun")->Add<Light>(), *sky);
}

const Demo drawing("drawing", "scenes of a race", &Begin);

}  // namespace
