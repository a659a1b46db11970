#include "engine/render/GpuTimer.h"
#include <epoxy/gl.h>
#include <utility>

namespace engine {

void GpuTimer::Open() {
  *this = GpuTimer();  // earlier queries ended with their context
  int bits = 0;
  if (epoxy_gl_version() >= 33) glGetQueryiv(GL_TIME_ELAPSED, GL_QUERY_COUNTER_BITS, &bits);
  for (Query& query : queries)
    if (bits) glGenQueries(1, &query.name);
}

float GpuTimer::Begin() {
  Query& query = queries[next];
  GLuint isAvailable = true;  // a query that wasn't used yet can start at once
  GLuint nanoseconds = 0;
  if (query.isStarted) glGetQueryObjectuiv(query.name, GL_QUERY_RESULT_AVAILABLE, &isAvailable);
  if (query.isStarted && isAvailable) glGetQueryObjectuiv(query.name, GL_QUERY_RESULT, &nanoseconds);
  isRunning = query.name && isAvailable;
  if (isRunning) {
    glBeginQuery(GL_TIME_ELAPSED, query.name);
    query.isStarted = true;
  }
  return float(nanoseconds) * 1e-6f;
}

void GpuTimer::End() {
  if (!isRunning) return;
  isRunning = false;
  glEndQuery(GL_TIME_ELAPSED);
  next = (next + 1) % queries.size();
}

}  // namespace engine
