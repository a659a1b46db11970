#pragma once
#include <optional>
#include "content/cars/CarMaker.h"

// Joins the pieces of cars to meshes.
namespace content {

enum class Lamps { Off, On };

// How a piece looks in a mesh.
struct PieceLook {
  Color tint;  // colour of paint and rims; white by default
  Lamps lamps = Lamps::Off;
  // Height above the ground in m, for shading: what is lower is darker. By default, each corner has its own height. The corners of
  // a wheel share one height, since a dark side would turn with the wheel.
  std::optional<float> shadingHeight = {};
};
void AppendPiece(Mesh& target, const CarPiece& piece, const Matrix4& transform, const PieceLook& look = {});

// Makes one of a car's wheels, centred on the origin.
Owned<Mesh> MakeWheel(const Car& car, size_t index);

// Returns a whole car with its wheels in one mesh, as it stands on the road; steer: degrees to the right.
Owned<Mesh> MakeWholeCar(const Car& car, float steer = 0, Lamps lamps = Lamps::Off);

// Makes the shell of glowing air round a fast car. In its texture, u runs round the car, and v from ahead of the nose to behind the
// tail. offset: added to all positions, for a mesh with another origin than the car
Owned<Mesh> MakeAirShell(const Car& car, Vector3 offset);

}  // namespace content
