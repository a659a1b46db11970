#pragma once
// The solver library. GCC has a false alarm for btBoxShape::getPlane, which both headers contain.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <btBulletDynamicsCommon.h>
#pragma GCC diagnostic pop
