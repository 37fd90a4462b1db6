// Flat things in the world, each drawn in a square from -1 to 1. Its shape is the number of a Flat (Flats.h).
// Colours leave multiplied by their alpha; what glows covers nothing behind it.

#ifdef VERTEX

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 local;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec4 kind;
uniform mat4 projection;
out vec2 atLocal;
out vec4 atColor;
flat out uint atShape;
flat out vec3 atLook;

void main() {
  atLocal = local, atColor = color, atShape = kind.x, atLook = vec3(kind.yzw) / 255.0;
  gl_Position = projection * vec4(position, 1.0);
}

#else

in vec2 atLocal;
in vec4 atColor;
flat in uint atShape;
flat in vec3 atLook;  // edge, amount, glow
out vec4 result;

float inside(float distance) { return clamp(0.5 - distance / fwidth(distance), 0.0, 1.0); }
float box(vec2 p, vec2 size) { return max(abs(p.x) - size.x, abs(p.y) - size.y); }

void main() {
  vec2 p = atLocal;
  float r = length(p), edge = atLook.x, alpha = 0.0, bright = 0.0, rim = 0.0;
  // The lines of red discs and rings have a dark rim outside: to some people, red and grass are one colour.
  if ((atShape == 1u || atShape == 2u) && atColor.r > 2.5 * max(atColor.g, atColor.b)) {
    rim = edge * 0.4;
    edge += rim;
  }
  if (atShape == 0u) alpha = pow(max(1.0 - r, 0.0), 1.6);  // Soft
  else if (atShape == 1u) {  // Disc
    float line = edge > 0.0 ? inside(abs(r - 1.0 + edge * 0.5) - edge * 0.5) : 0.0;
    alpha = max(inside(r - 1.0) * 0.42, line);
  } else if (atShape == 2u) alpha = inside(abs(r - 1.0 + edge * 0.5 + 0.01) - edge * 0.5);  // Ring
  else if (atShape == 3u) {  // Square
    float line = edge > 0.0 ? 1.0 - inside(box(p, vec2(1.0 - edge))) : 1.0;
    alpha = max(line, 0.42);
  } else if (atShape == 4u) {  // Star, with four points
    vec2 q = abs(p);
    alpha = inside(sqrt(q.x) + sqrt(q.y) - 0.96);
    bright = 1.0 - r * 2.0;
  } else if (atShape == 5u) alpha = inside(min(box(p, vec2(0.95, 0.32)), box(p, vec2(0.32, 0.95))));  // Plus
  else if (atShape == 6u) {  // Puff: a cloud of five bulges, darker below
    float d = min(r - 0.6, length(p - vec2(0.5, 0.12)) - 0.4);
    d = min(d, min(length(p + vec2(0.48, 0.14)) - 0.44, length(p - vec2(-0.14, 0.52)) - 0.42));
    d = min(d, length(p - vec2(0.14, -0.52)) - 0.38);
    alpha = inside(d);
    bright = 0.2 * smoothstep(-0.04, 0.04, length(p - vec2(0.2, -0.3)) - 0.72) - 0.06;
  } else if (atShape == 7u) {  // Streak
    float t = p.y * 0.5 + 0.5;
    float width = t < 0.8 ? t * 1.1 : 0.88 * sqrt(max(1.0 - (t - 0.8) * (t - 0.8) * 25.0, 0.0));
    alpha = inside(abs(p.x) - width) * t;
    bright = t * t * 0.6 * (1.0 - abs(p.x));
  } else if (atShape == 8u) {  // Flame: a drop that stands on its round end
    float width = 0.75 * sqrt(max(1.0 - p.y * p.y, 0.0)) * (0.75 - p.y * 0.45);
    alpha = inside(abs(p.x) - width);
    bright = 0.6 * (1.0 - smoothstep(0.2, 0.9, length(p * vec2(1.6, 1.0) + vec2(0.0, 0.35))));
  } else if (atShape == 9u) {  // Arrow
    float y = p.y + abs(p.x) * 0.8;
    alpha = inside(max(abs(y - 0.35) - 0.35, abs(p.x) - 0.9));
  } else if (atShape == 10u) alpha = inside(abs(fract(p.y * 3.0 + abs(p.x) * 0.8) - 0.5) - 0.25);  // Stripes
  else if (atShape == 11u) {  // Bolt
    float way = sin(p.y * 9.0 + edge * 40.0) * 0.3 + sin(p.y * 23.0 + edge * 90.0) * 0.18;
    float d = abs(p.x - way * (1.0 - p.y * p.y));
    alpha = max(inside(d - 0.10), 0.5 * max(0.0, 1.0 - d * 2.2));
    bright = inside(d - 0.05);
  } else if (atShape == 13u) {  // Beam
    alpha = 1.0 - abs(p.x);
    bright = 0.5 * alpha * alpha;
  } else if (atShape == 14u) {  // Sector
    float side = abs(atan(p.x, p.y)) / 3.14159265 - atLook.y, line = max(r - 1.0, side * r * 3.14159265);
    alpha = max(inside(line) * (0.15 + 0.25 * r), inside(abs(line + edge * 0.5) - edge * 0.5) * 0.8);
  } else if (atShape == 15u) {  // Foot
    float sole = length((p - vec2(0.0, 0.34)) / vec2(0.42, 0.6)), heel = length((p + vec2(0.0, 0.66)) / vec2(0.32, 0.3));
    alpha = inside(min(sole, heel) - 1.0);
  } else {  // Slash
    float width = 0.5 * (1.0 - p.x * p.x);
    alpha = inside(abs(p.y - 0.5 + p.x * p.x * 0.5) - width * 0.5);
    bright = 0.3;
  }
  if (atLook.y < 1.0 && atShape != 14u && fract(atan(p.x, p.y) / 6.2831853 + 1.0) > atLook.y) alpha *= 0.25;
  if (rim > 0.0) bright = inside(r - 0.99 + rim) * 0.8 - 0.8;
  alpha *= atColor.a;
  if (alpha < 0.004) discard;
  vec3 color = atColor.rgb + max(bright, 0.0) * (1.0 - atColor.rgb) + min(bright, 0.0);
  result = vec4(color * alpha, alpha * (1.0 - atLook.z));
}

#endif
