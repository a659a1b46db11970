#include "content/cars/CarMeshes.h"
#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <iterator>
#include "content/cars/Wheels.h"
#include "engine/render/DrawnMesh.h"

namespace content {

void AppendPiece(Mesh& target, const CarPiece& piece, const Matrix4& transform, const PieceLook& look) {
  const glm::mat3 normalMatrix = glm::transpose(glm::inverse(glm::mat3(transform)));
  const bool isTinted = piece.finish == Finish::Paint || piece.IsOfRim();
  const bool isLamp = piece.finish == Finish::LampFront || piece.finish == Finish::LampRear;
  const uint32_t first = uint32_t(target.vertices.size());
  for (Vertex vertex : piece.mesh->vertices) {
    vertex.position = Vector3(transform * Vector4(vertex.position, 1));
    vertex.normal = Normalized(normalMatrix * vertex.normal);
    if (look.shadingHeight) vertex.detail.w = *look.shadingHeight;
    if (isTinted) vertex.color = look.tint.Packed();
    if (isLamp && look.lamps == Lamps::On) vertex.surface = float(Surface::Glow);
    target.vertices.push_back(vertex);
  }
  for (uint32_t corner : piece.mesh->triangles) target.triangles.push_back(first + corner);
}

// ---- wheels

// Returns the pieces that all wheels of a car consist of, see Wheels.h.
static std::vector<CarPiece> WheelPieces(const Car& car) {
  std::vector<CarPiece> pieces = MakeRim(car.rimFamily), tyre = MakeTyre(car.sidewall);
  std::ranges::move(tyre, std::back_inserter(pieces));
  return pieces;
}

// hub: turns the wheel and moves it to its place
static void AddWheel(Mesh& target, const std::vector<CarPiece>& pieces, const Car& car, const Wheel& wheel, const Matrix4& hub) {
  // Wheel pieces lie flat, with the outer face at +y; here that face must point away from the car.
  const float tilt = wheel.center.x > 0 ? -Pi / 2 : Pi / 2;
  const float diameter = wheel.radius * 2;
  const Matrix4 upright = glm::rotate(hub, tilt, Vector3Forward);
  const Matrix4 transform = glm::scale(upright, Vector3(diameter, wheel.width / modelTyreWidth, diameter));
  for (const CarPiece& piece : pieces) AppendPiece(target, piece, transform, {.tint = car.rimPaint, .shadingHeight = wheel.radius});
}

Owned<Mesh> MakeWheel(const Car& car, size_t index) {
  Owned<Mesh> wheel(new Mesh);
  AddWheel(*wheel, WheelPieces(car), car, car.wheels.at(index), Matrix4(1));
  return wheel;
}

// ---- whole cars

Owned<Mesh> MakeWholeCar(const Car& car, float steer, Lamps lamps) {
  Owned<Mesh> mesh(new Mesh);
  for (const std::vector<CarPiece>* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces) AppendPiece(*mesh, piece, Matrix4(1), {.tint = car.paint, .lamps = lamps});

  const std::vector<CarPiece> wheelPieces = WheelPieces(car);
  for (size_t i = 0; i < car.wheels.size(); ++i) {
    Matrix4 hub = glm::translate(Matrix4(1), car.wheels[i].center);
    const bool isSteered = i == Car::FrontLeft || i == Car::FrontRight;
    if (isSteered) hub = glm::rotate(hub, steer * Deg2Rad, Vector3Up);
    AddWheel(*mesh, wheelPieces, car, car.wheels[i], hub);
  }

  mesh->Changed();
  SetShadowShape(*mesh, *mesh);  // the shadow has the shape of the mesh itself, simplified
  AddLods(*mesh);
  return mesh;
}

}  // namespace content
