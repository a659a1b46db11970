// Models of rims, tyres and brakes. Words in brackets, such as "[tyre]", select the material of a piece; see VehicleMaterials.h.
#include <algorithm>
#include <string>
#include "content/PathParts.h"
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/cars/Rims.h"
#include "content/cars/Wheels.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

// Radius of most cars' wheels in m, which is also the height of the wheel's middle above the ground, for the shading near the
// ground.
static constexpr float wheelRadius = .34f;

static void AppendWheelPiece(Mesh& mesh, const CarPiece& piece, Color tint = Color()) {
  AppendPiece(mesh, piece, Matrix4(1), {.tint = tint, .shadingHeight = wheelRadius});
}

// Makes a model of a single mesh. path: of the model; pieceName: of the object that draws the mesh
static Owned<SceneObject> ModelOf(const std::string& path, const char* pieceName, Owned<Mesh> mesh) {
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  AddPiece(*model, pieceName, std::move(mesh), MeshUse::Readable);
  return model;
}

// Makes the models of rims, such as "Vehicle/Model/Rims/model_rimHyperBlackPink".
static const ResourceMaker rims("Vehicle/Model/Rims/*", [](const std::string& path) {
  const std::string rim = WithoutPrefix(BaseName(path), modelPrefix);
  const RimMetals metals = MetalsOf(rim);
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : MakeNamedRim(rim, metals)) {
    const bool isOfBrake = piece.finish == Finish::Disc || piece.finish == Finish::Caliper;
    if (isOfBrake) continue;  // brakes have models of their own
    const RimMetal& metal = piece.finish == Finish::RimEdge ? metals.edge : metals.spokes;
    const size_t first = mesh->vertices.size();
    AppendWheelPiece(*mesh, piece, metal.color);
    if (!piece.IsOfRim()) continue;
    for (size_t i = first; i < mesh->vertices.size(); ++i) mesh->vertices[i].detail = Vector4(metal.grain, wheelRadius);
  }
  return ModelOf(path, "rim", std::move(mesh));
});

static const ResourceMaker tyres("Vehicle/Model/Tyres/*", [](const std::string& path) {
  const bool isOld = path.ends_with("tyre07");  // the tyre of classic cars in the sheet of tyres, which has white walls
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : MakeTyre(isOld ? Sidewall::White : Sidewall::Black)) AppendWheelPiece(*mesh, piece);
  return ModelOf(path, "[tyre]", std::move(mesh));
});

// ---- brakes

static Owned<Mesh> MakeBrakeDisc() {
  Owned<Mesh> mesh(new Mesh);
  for (const CarPiece& piece : MakeRim(RimFamily::FiveSpokes))  // the brake disc of this rim suits most rims
    if (piece.finish == Finish::Disc) AppendWheelPiece(*mesh, piece);
  return mesh;
}

// Makes a brake caliper: a box whose colour comes from its material. Its sides share no corners, since their normals differ.
static Owned<Mesh> MakeCaliper() {
  constexpr Vector3 halfSize(.028f, .035f, .075f);  // m
  Owned<Mesh> box(new Mesh);
  for (Vector3 normal : {-Vector3Right, Vector3Right, -Vector3Up, Vector3Up, -Vector3Forward, Vector3Forward}) {
    const Vector3 up(normal.y, normal.z, normal.x);  // any axis perpendicular to the normal
    const Vector3 right = Cross(up, normal);
    const uint32_t first = uint32_t(box->vertices.size());
    for (Vector3 corner : {-up - right, up - right, up + right, -up + right})
      box->vertices.push_back({.position = (normal + corner) * halfSize,
          .normal = normal,
          .detail = {.6f, .2f, .4f, wheelRadius},  // see Surface::Car
          .surface = float(Surface::Car)});
    for (uint32_t corner : {0u, 2u, 1u, 0u, 3u, 2u}) box->triangles.push_back(first + corner);
  }
  return box;
}

// Makes the models of brakes, such as "Vehicle/Model/discBrake/model_discBrake" and "…/model_discBrake_caliper".
static const ResourceMaker brakes("Vehicle/Model/*Brake/*", [](const std::string& path) {
  const bool isCaliper = path.ends_with("_caliper");
  return isCaliper ? ModelOf(path, "[caliper]", MakeCaliper()) : ModelOf(path, "disc", MakeBrakeDisc());
});

}  // namespace content
