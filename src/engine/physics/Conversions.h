#pragma once
#include "engine/core/Maths.h"
#include "engine/physics/Bullet.h"

// Converts vectors and rotations between the engine and Bullet, which use the same axes.
namespace engine::physics {

inline btVector3 ToBt(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBt(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBt(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBt(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

}  // namespace engine::physics
