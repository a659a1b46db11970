/*
 * Lets callers finish with an object without knowing whether it's pooled.
 */
#include "core/pooling/PooledObject.h"
#include "core/pooling/PooledManagerBase.h"

void PooledObject::destruct() {
  if (_containerPool) _containerPool->FreeObject(this);
  else object->Destroy();
}
