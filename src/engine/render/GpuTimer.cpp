#include "engine/render/GpuTimer.h"
#include <epoxy/gl.h>
#include <utility>

namespace engine {

void GpuTimer::Open() {
  *this = GpuTimer();  // earlier queries ended with their context
  int bits = 0;
  // 0 bits: the driver can't measure times. The queries then keep the name 0, and the timer does nothing.
  if (epoxy_gl_version() >= 33) glGetQueryiv(GL_TIME_ELAPSED, GL_QUERY_COUNTER_BITS, &bits);
  for (Query& query : queries)
    if (bits) glGenQueries(1, &query.name);
}

float GpuTimer::TakeOldestResult() {
  Query& query = queries[next];
  if (!query.isStarted) return 0;
  GLuint isAvailable = GL_FALSE;
  glGetQueryObjectuiv(query.name, GL_QUERY_RESULT_AVAILABLE, &isAvailable);
  if (!isAvailable) return 0;
  GLuint nanoseconds = 0;
  glGetQueryObjectuiv(query.name, GL_QUERY_RESULT, &nanoseconds);
  query.isStarted = false;
  return float(nanoseconds) * 1e-6f;
}

void GpuTimer::Begin() {
  Query& query = queries[next];
  isRunning = query.name && !query.isStarted;
  if (!isRunning) return;
  glBeginQuery(GL_TIME_ELAPSED, query.name);
  query.isStarted = true;
}

void GpuTimer::End() {
  if (!isRunning) return;
  isRunning = false;
  glEndQuery(GL_TIME_ELAPSED);
  next = (next + 1) % queries.size();
}

}  // namespace engine
