/*
 * Times drawing on the graphics card with queries that are used in turn. Open creates them, Begin
 * and End enclose the drawing, and TakeOldestResult fetches a result once it is available.
 */
#include "engine/render/GpuTimer.h"
#include <epoxy/gl.h>

namespace engine {

static bool CanMeasureTimes() {
  if (epoxy_gl_version() < 33) return false;
  int counterBits = 0;
  glGetQueryiv(GL_TIME_ELAPSED, GL_QUERY_COUNTER_BITS, &counterBits);
  return counterBits > 0;
}

void GpuTimer::Open() {
  *this = GpuTimer();  // earlier queries ended with their context
  if (!CanMeasureTimes()) return;
  for (Query& query : queries) glGenQueries(1, &query.name);
}

float GpuTimer::TakeOldestResult() {
  Query& query = queries[oldest];
  if (!query.isStarted) return 0;
  GLuint isAvailable = GL_FALSE;
  glGetQueryObjectuiv(query.name, GL_QUERY_RESULT_AVAILABLE, &isAvailable);
  if (!isAvailable) return 0;

  GLuint nanoseconds = 0;
  glGetQueryObjectuiv(query.name, GL_QUERY_RESULT, &nanoseconds);
  query.isStarted = false;
  // Nanoseconds to milliseconds: 2,500,000 becomes 2.5.
  return float(nanoseconds) * 1e-6f;
}

void GpuTimer::Begin() {
  Query& query = queries[oldest];
  // A query whose result is still to be taken isn't started again; End then does nothing either,
  // and the same query stays the oldest.
  isRunning = query.name && !query.isStarted;
  if (!isRunning) return;
  glBeginQuery(GL_TIME_ELAPSED, query.name);
  query.isStarted = true;
}

void GpuTimer::End() {
  if (!isRunning) return;
  isRunning = false;
  glEndQuery(GL_TIME_ELAPSED);
  oldest = (oldest + 1) % queries.size();
}

}  // namespace engine
