#pragma once
#include <optional>
#include "content/cars/CarMaker.h"

// Puts the pieces of a car together in meshes.
namespace content {

enum class Lamps { Off, On };

// Adds a piece to a mesh. tint: colour of paint and rims. height: m above the ground, for shading (lower parts are darker); by
// default each corner has its own. A wheel has one height for all corners, since a rotating wheel can't be darker on one side.
void AppendPiece(
    Mesh& target, const CarPiece& piece, const Matrix4& transform, Color tint, Lamps lamps, std::optional<float> height = {});

// Makes one of a car's wheels, centred on the origin.
Owned<Mesh> MakeWheel(const Car& car, size_t index);

// Returns a whole car with its wheels in one mesh, as it stands on the road; steer: degrees to the right.
Owned<Mesh> MakeWholeCar(const Car& car, float steer = 0, Lamps lamps = Lamps::Off);

// Makes the shell of glowing air round a fast car. uv: round the car, and from ahead of the nose to behind the tail. offset: from
// the space of the car to that of the mesh
Owned<Mesh> MakeAirShell(const Car& car, Vector3 offset);

}  // namespace content
