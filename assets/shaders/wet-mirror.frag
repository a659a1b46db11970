// The image of a car and its tail lamps in the wet road behind it: drawn out towards the eye, and broken up.
#shader "Wet Mirror"
#vertex projector.vert
#blend over
#volume
#include frame.glsl
in vec3 place;
flat in mat4 toBox;
out vec4 result;
uniform vec4 _Color = vec4(1);          // of the car's paint

void main() {
  float solid = Metres(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r);
  vec3 wall = eye + (place - eye) * (solid / Metres(gl_FragCoord.z)), at = (toBox * vec4(wall, 1.0)).xyz * 2.0;
  if (any(greaterThan(abs(at), vec3(1.0)))) discard;
  float near = at.y * 0.5 + 0.5, side = abs(at.x);     // 1 at the car
  float lamps = (1.0 - smoothstep(0.0, 0.3, abs(side - 0.62))) * near * near * near * (0.3 + 0.9 * Cloud(wall.xz * vec2(6.0, 2.5)));
  float body = (1.0 - smoothstep(0.6, 0.95, side)) * smoothstep(0.25, 1.0, near) * 0.6;
  float seen = smoothstep(0.15, 0.5, wet) * (1.0 - smoothstep(25.0, 60.0, solid));
  result = vec4(_Color.rgb * ambientUp * 0.5 * body + vec3(0.8, 0.025, 0.016) * lamps, body) * seen;
}
