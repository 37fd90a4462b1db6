// Bodies in the sun: a bright and a shaded side with a soft border between them, shadows of others, and a line around
// them. The matrices of all joints lie in one texture, three texels each: a matrix's rows. An instance knows where its
// own begin.
// OUTLINE and SHADOW are steps of drawing (Sight.cpp). Other words are a material's, as in shader="Toon Ground Sandy":
//   OUTLINE  draws only the line        SHADOW  draws only depths, for the sun
//   ALPHA    see-through                GROUND  is painted unevenly, as earth is
//   RAGGED   a flat square whose sides are worn, as those of a meadow
//   GRASSY, SANDY, PAVED, BRICKED, PLANKED, ROAD   what grows on the ground, or how people laid it
//   WATER    light moves over the shiny parts, as over a pond
//   LIGHT    is no body: brightens what lies behind it, less towards its sides
//   FLOWING  a body of light, over which energy flows
// HAS_MainTexture and HAS_MatCap are defined where the material has these pictures.

#ifdef VERTEX

layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec4 away;
layout(location = 3) in vec4 color;
layout(location = 4) in uvec4 kind;      // joint, glow, shine
layout(location = 5) in uvec4 instance;  // first place, colour, colour of the line, colour that covers it
uniform mat4 projection;
uniform highp sampler2D places;  // otherwise phones would read it with 16 bits
uniform float pixel;  // its size at depth 1
uniform float _OutlineWidth;
uniform mat4 shadowProjection;
out vec3 atWorld, atNormal, atShadow;
out vec4 atColor, atOutline, atCover;
out vec2 atShine;
#if defined(RAGGED) || defined(ROAD)
out vec4 atSides;  // the distances to them
#endif
#ifdef FLOWING
out vec3 atSkin;  // in units of the world; it goes along with the body
#endif
#ifdef HAS_MainTexture
out vec3 atPlace, atSide;  // as the mesh has them: its picture goes along with it
#endif

vec4 row(int i) { return texelFetch(places, ivec2(i & 1023, i >> 10), 0); }
vec4 unpacked(uint c) { return vec4(c & 255u, c >> 8 & 255u, c >> 16 & 255u, c >> 24) / 255.0; }

void main() {
  int first = int(instance.x + kind.x) * 3;
  vec4 rowX = row(first), rowY = row(first + 1), rowZ = row(first + 2), p = vec4(position, 1.0);
  vec3 world = vec3(dot(rowX, p), dot(rowY, p), dot(rowZ, p));
  vec3 x = vec3(rowX.x, rowY.x, rowZ.x), y = vec3(rowX.y, rowY.y, rowZ.y), z = vec3(rowX.z, rowY.z, rowZ.z);
  mat3 turn = mat3(cross(y, z), cross(z, x), cross(x, y));
#ifdef OUTLINE
  vec4 seen = projection * vec4(world, 1.0);
  world += normalize(turn * away.xyz) * _OutlineWidth * pixel * seen.w;
#endif
  gl_Position = projection * vec4(world, 1.0);
  atWorld = world;
#if defined(RAGGED) || defined(ROAD)
  atSides = vec4(0.5 + position.x, 0.5 - position.x, 0.5 + position.z, 0.5 - position.z) * vec4(vec2(length(x)), vec2(length(z)));
#endif
#ifdef FLOWING
  atSkin = position * vec3(length(x), length(y), length(z));
#endif
#ifdef HAS_MainTexture
  atPlace = position;
  atSide = normal.xyz;
#endif
  atNormal = turn * normal.xyz;
  atColor = color * unpacked(instance.y);
  atOutline = unpacked(instance.z);
  atCover = unpacked(instance.w);
  atShine = vec2(kind.yz) / 255.0;
  atShadow = (shadowProjection * vec4(world + normalize(atNormal) * 0.06, 1.0)).xyz * 0.5 + 0.5;
}

#else

in vec3 atWorld, atNormal, atShadow;
in vec4 atColor, atOutline, atCover;
in vec2 atShine;
#if defined(RAGGED) || defined(ROAD)
in vec4 atSides;
#endif
#ifdef HAS_MainTexture
in vec3 atPlace, atSide;
uniform sampler2D _MainTexture;
uniform float _TextureSize;

// Meshes have no texture coordinates: the picture is projected onto each side from straight ahead, never mirrored.
vec4 painted() {
  vec3 p = atPlace / _TextureSize, side = sign(atSide), weight = pow(abs(normalize(atSide)), vec3(8.0));
  vec4 x = texture(_MainTexture, vec2(p.z * side.x, -p.y) + 0.5);
  vec4 y = texture(_MainTexture, vec2(p.x, -p.z) + 0.5);
  vec4 z = texture(_MainTexture, vec2(-p.x * side.z, -p.y) + 0.5);
  return (x * weight.x + y * weight.y + z * weight.z) / (weight.x + weight.y + weight.z);
}
#endif
#ifdef HAS_MatCap
uniform mat4 projection;
uniform sampler2D _MatCap;
#endif
uniform vec4 eye;  // its place; w: 1 if there are shadows, else 0
uniform vec4 toSun;
uniform vec4 safeCircle;  // x and z of its middle, its radius: what lies outside is red
uniform sampler2DShadow shadows;
uniform vec4 _Color, _Light, _Shade;
uniform float _Rim, _Intensity;
#if defined(WATER) || defined(FLOWING)
uniform float time;  // seconds
#endif
out vec4 result;

// From 0 to 1, for each cell of a grid. It does without a sine, which a processor draws slowly.
float chance(vec2 p) {
  vec3 q = fract(p.xyx * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
float noise(vec2 p) {
  vec2 cell = floor(p), t = smoothstep(0.0, 1.0, p - cell);
  return mix(mix(chance(cell), chance(cell + vec2(1, 0)), t.x), mix(chance(cell + vec2(0, 1)), chance(cell + vec2(1, 1)), t.x), t.y);
}

#ifdef GRASSY
// A tuft or a flower in some of the cells.
vec3 grown(vec3 base) {
  vec2 cell = floor(atWorld.xz / 1.4), q = (fract(atWorld.xz / 1.4) - 0.5) * 1.4;
  float dice = chance(cell + 3.0);
  q -= vec2(chance(cell.yx), chance(cell + 9.0)) * 0.7 - 0.35;
  if (dice > 0.55) {
    float height = q.y / (0.22 + 0.3 * dice);
    float blade = min(abs(q.x), min(abs(q.x - q.y * 0.6 - 0.07), abs(q.x + q.y * 0.6 + 0.07)));
    float tuft = step(0.0, height) * smoothstep(0.05, 0.03, blade / max(1.0 - height, 0.01));
    return base * (1.0 + (fract(dice * 40.0) > 0.4 ? -0.24 : 0.2) * tuft);
  }
  if (dice > 0.07) return base;
  vec3 petals = dice < 0.025 ? vec3(1.0, 0.96, 0.9) : dice < 0.05 ? vec3(1.0, 0.82, 0.3) : vec3(1.0, 0.6, 0.75);
  float r = length(q), angle = atan(q.y, q.x);
  base = mix(base, base * 0.75, smoothstep(0.02, 0.0, length(q + vec2(-0.03, 0.05)) - 0.13));
  base = mix(base, petals, smoothstep(0.02, 0.0, r - 0.1 - 0.03 * cos(angle * 5.0)));
  return mix(base, vec3(0.85, 0.5, 0.15), smoothstep(0.015, 0.0, r - 0.04));
}
#endif
#ifdef ROAD
// Lines along the longer side, and cracks. The outer lines lie within 0.5 of the road's edge: so far a side road reaches
// into this one, and it covers them there.
vec3 driven(vec3 base) {
  vec2 size = atSides.xz + atSides.yw;
  bool isAlongX = size.x > size.y;
  float across = isAlongX ? atSides.z - size.y * 0.5 : atSides.x - size.x * 0.5, along = isAlongX ? atSides.x : atSides.z;
  float narrow = min(size.x, size.y), edge = abs(abs(across) - narrow * 0.5 + 0.41);
  float line = max(smoothstep(0.11, 0.08, abs(across)) * step(fract(along / 4.4), 0.5), smoothstep(0.08, 0.05, edge) * 0.8);
  float worn = 0.55 + 0.35 * step(0.35, noise(atWorld.xz * 1.7));
  if (max(size.x, size.y) > 2.0 * narrow) base = mix(base, vec3(0.95, 0.91, 0.78), line * worn);
  float crack = smoothstep(0.02, 0.0, abs(noise(atWorld.xz * 0.45 + 20.0) - 0.5));
  return base * (1.0 - 0.16 * crack * smoothstep(0.5, 0.56, noise(atWorld.xz * 0.17 + 7.0)));
}
#endif
#ifdef FLOWING
in vec3 atSkin;
uniform float _FlowOffset;  // seconds, so that no two bodies are alike

// Threads that wander upward over a thin skin. It is densest where one looks along it, and they are lost there.
vec4 flowing(vec4 ink) {
  float now = time + _FlowOffset, edge = 1.0 - abs(dot(normalize(atNormal), normalize(eye.xyz - atWorld)));
  vec3 p = atSkin * 1.5 - vec3(0.0, now * 1.2, 0.0);
  p += 0.9 * sin(p.yzx * 0.9 + now * vec3(0.5, 0.3, -0.4));
  p += 0.5 * sin(p.zxy * 1.9 - now * vec3(0.6, -0.5, 0.7));
  float way = abs(sin(p.x) + sin(p.y) + sin(p.z)), lost = smoothstep(0.6, 0.9, edge);
  float thread = smoothstep(0.22, 0.06, way) + 0.3 * smoothstep(0.9, 0.0, way);
  float alpha = ink.a * (0.22 + 0.6 * edge * edge + 0.75 * thread * (1.0 - lost) + 0.8 * atShine.x);
  vec3 color = mix(ink.rgb, vec3(1.0), 0.75 * smoothstep(0.16, 0.0, way) * (1.0 - lost));
  return vec4(mix(color, atCover.rgb, atCover.a), mix(min(alpha, 1.0), 1.0, atCover.a));
}
#endif

void main() {
#ifdef SHADOW
  result = vec4(1.0);
#elif defined(OUTLINE)
  result = vec4(mix(atOutline.rgb, atCover.rgb, atCover.a * 0.5), 1.0);
#elif defined(FLOWING)
  vec4 energy = flowing(atColor * _Color);
  result = vec4(energy.rgb * energy.a, energy.a);
#else
#ifdef RAGGED
  float side = min(min(atSides.x, atSides.y), min(atSides.z, atSides.w));
  float worn = noise(atWorld.xz * 0.9) * 0.7 + noise(atWorld.zx * 2.7) * 0.3;
  if (side < worn * 0.9) discard;
#endif
  vec3 base = atColor.rgb * _Color.rgb, normal = normalize(atNormal), toEye = normalize(eye.xyz - atWorld);
  float alpha = 1.0;
#ifdef ALPHA
  alpha = atColor.a * _Color.a;
#endif
#ifdef HAS_MainTexture
  vec4 picture = painted();
  base *= picture.rgb / max(picture.a, 0.01);
#ifdef ALPHA
  alpha *= picture.a;
#endif
#endif
#ifdef GROUND
  vec2 p = mat2(0.8, 0.6, -0.6, 0.8) * atWorld.xz;
  float paint = noise(p * 0.23) * 0.5 + noise(p.yx * 0.7 + 7.0) * 0.3 + noise(p * 2.1) * 0.2;
  base *= 0.94 + 0.05 * smoothstep(0.38, 0.42, paint) + 0.06 * smoothstep(0.56, 0.6, paint);
  vec2 inCell = fract(p * 3.0) - 0.5;  // pebbles
  base *= 1.0 - 0.1 * step(0.95, chance(floor(p * 3.0))) * smoothstep(0.26, 0.22, length(inCell * vec2(1.0, 1.5)));
#ifdef GRASSY
  base = grown(base);
#endif
#ifdef ROAD
  base = driven(base);
#endif
#ifdef SANDY
  float ripple = sin((p.x + p.y * 0.3 + noise(p * 0.4) * 4.0) * 5.0);
  base *= 1.0 - 0.07 * smoothstep(0.75, 0.9, ripple) * smoothstep(0.45, 0.6, noise(p * 0.18 + 3.0));
#endif
#ifdef PAVED
  vec2 slab = atWorld.xz / 1.9, joint = abs(fract(slab) - 0.5);
  base *= (0.97 + 0.06 * chance(floor(slab))) * (1.0 - 0.13 * smoothstep(0.475, 0.485, max(joint.x, joint.y)));
#endif
#ifdef BRICKED
  vec2 brick = atWorld.xz / vec2(1.25, 0.6);
  brick.x += 0.5 * mod(floor(brick.y), 2.0);
  vec2 mortar = smoothstep(vec2(0.46, 0.42), vec2(0.475, 0.45), abs(fract(brick) - 0.5));
  base *= 0.92 + 0.16 * chance(floor(brick));
  base *= 1.0 - 0.2 * max(mortar.x, mortar.y);
#endif
#ifdef PLANKED
  float board = atWorld.z / 0.62, row = floor(board), butt = atWorld.x / 3.4 + chance(vec2(row, 1.0));
  base *= 0.93 + 0.12 * chance(vec2(row, floor(butt)));
  base *= 1.0 - 0.28 * max(smoothstep(0.44, 0.47, abs(fract(board) - 0.5)), smoothstep(0.488, 0.493, abs(fract(butt) - 0.5)));
#endif
#endif
#ifdef WATER
  if (atShine.y > 0.5) {  // two slow swells; light gathers where they meet
    float one = noise(atWorld.xz * 0.8 + vec2(time * 0.22, time * 0.1));
    float other = noise(atWorld.zx * 0.95 - vec2(time * 0.16, time * 0.2) + 5.0);
    base *= 0.9 + 0.2 * one;
    base = mix(base, vec3(0.82, 0.97, 1.0), 0.6 * smoothstep(0.05, 0.02, abs(one - other)));
  }
#endif
#ifdef HAS_MatCap
  vec3 above = vec3(projection[0][1], projection[1][1], projection[2][1]);
  vec3 right = normalize(cross(toEye, above)), up = cross(right, toEye);
  vec3 color = base * texture(_MatCap, vec2(dot(normal, right), -dot(normal, up)) * 0.49 + 0.5).rgb * 2.0;
#else
  float facing = dot(normal, toSun.xyz), shadow = 1.0;
  if (eye.w > 0.0) {
    vec2 side = abs(atShadow.xy - 0.5);
    if (max(side.x, side.y) < 0.499) {
      shadow = texture(shadows, atShadow);  // one sample: four cost as much as all the rest
    }
  }
  float lit = smoothstep(0.0, 0.28, facing) * shadow;
  float sky = normal.y * 0.5 + 0.5;
  vec3 shaded = base * mix(_Shade.rgb * 0.8, _Shade.rgb * 1.15, sky);
  vec3 color = mix(shaded, base * _Light.rgb * (0.92 + 0.12 * smoothstep(0.5, 0.9, facing)), lit);
  float edge = 1.0 - max(dot(normal, toEye), 0.0);
  color += _Rim * smoothstep(0.55, 0.85, edge) * sky * mix(vec3(0.35, 0.45, 0.7), vec3(0.9, 0.8, 0.6), lit) * (0.25 + base);
  float mirrored = max(dot(reflect(-toSun.xyz, normal), toEye), 0.0);
  color += atShine.y * (smoothstep(0.90, 0.96, mirrored) * lit * 0.7 + smoothstep(0.5, 1.0, mirrored) * 0.12);
#endif
  color = mix(color, base * 1.1, atShine.x) * _Intensity;
  color = mix(color, atCover.rgb, atCover.a);
  if (safeCircle.z > 0.0) {
    float beyond = distance(atWorld.xz, safeCircle.xy) - safeCircle.z;
    float stripe = 0.8 + 0.2 * step(0.5, fract((atWorld.x + atWorld.z) * 0.25));
    float isOutside = smoothstep(0.0, 0.15, beyond);
    color = mix(color, vec3(0.85, 0.1, 0.2), isOutside * 0.38 * stripe);
#ifdef GROUND
    color *= 1.0 - 0.25 * isOutside;  // some people don't tell red from grass; whoever stands on it stays bright
#endif
    color = mix(color, vec3(1.0, 0.45, 0.5), smoothstep(0.3, 0.15, abs(beyond)));
  }
#ifdef LIGHT
  float straight = max(dot(normal, toEye), 0.0);
  result = vec4(color * alpha * straight * straight, 0.0);
#else
  result = vec4(color * alpha, alpha);
#endif
#endif
}

#endif
