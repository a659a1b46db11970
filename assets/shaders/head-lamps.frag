// Light of a car's headlights on the road ahead, in the colours of what is there.
#shader "Head Lamps"
#vertex head-lamps.vert
#blend multiply
#volume
#include frame.glsl
in vec3 place;
flat in mat4 toBox;
out vec4 result;

void main() {
  float solid = Metres(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r);
  vec3 at = (toBox * vec4(eye + (place - eye) * (solid / Metres(gl_FragCoord.z)), 1.0)).xyz * 2.0;
  if (any(greaterThan(abs(at), vec3(1.0)))) discard;
  float far = at.y * 0.5 + 0.5, wide = 0.4 + 0.6 * far;              // 0 at the car
  float beam = (1.0 - smoothstep(0.0, wide, abs(at.x))) * smoothstep(0.0, 0.3, far) * (1.0 - far);
  result = vec4(1.0 + vec3(4.2, 3.3, 2.2) * beam * (0.4 + 0.6 * litWindows * litWindows * litWindows), 1.0);  // weak on a grey day
}
