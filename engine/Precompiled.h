// What many sources include, compiled once for each build folder. Sources still include what they use.
// Nothing of the project's own belongs here: a change would compile everything again.
#include <algorithm>
#include <array>
#include <atomic>
#include <charconv>
#include <chrono>
#include <cmath>
#include <condition_variable>
#include <cstdint>
#include <cstring>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <tuple>
#include <typeindex>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <variant>
#include <vector>

#include <lua.hpp>

#define GLM_FORCE_XYZW_ONLY  // as in engine/math/Math.h
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
