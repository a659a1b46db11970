#pragma once
// Bullet, the physics library. Both headers include btBoxShape.h, for which GCC gives a false warning.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <btBulletDynamicsCommon.h>
#pragma GCC diagnostic pop
