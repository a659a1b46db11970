#pragma once
// Bullet, the physics library. GCC reports a false warning for btBoxShape::getPlane, which both headers contain.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <btBulletDynamicsCommon.h>
#pragma GCC diagnostic pop
