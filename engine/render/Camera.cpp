/*
 * Turns a node's place and the camera's settings into view and projection matrices, and uses them
 * to convert between world and screen points. The conversions take the combined matrix from Now,
 * which keeps its last result until one of the inputs differs. Enabling enters the camera in the
 * current Picture, which also does the drawing and gives the pixel size when there is no target.
 */
#include "engine/render/Camera.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/core/Describe.h"
#include "engine/render/Picture.h"

namespace engine {

Camera* Camera::Main() {
    for (Camera* camera : Picture::Current().Cameras())
        if (camera->Owner().tag == "MainCamera") return camera;
    return nullptr;
}

void Camera::OnCreated() {
    if (targetSize.x >= 1 && targetSize.y >= 1 && !target)
        target = Texture::MakeTarget(Owner().Name(), ToInt(targetSize.x), ToInt(targetSize.y));
}

void Camera::OnEnabled() { Picture::Current().Enter(*this); }
void Camera::OnDisabled() { Picture::Current().Leave(*this); }

int Camera::PixelWidth() const { return target ? target->Width() : Picture::Current().Width(); }
int Camera::PixelHeight() const { return target ? target->Height() : Picture::Current().Height(); }

// The overriding matrices come along, and so does their absence. The kept result need not be
// touched, because Now compares its inputs.
void Camera::CopySettings(const Camera& other) {
    cullingMask = other.cullingMask;
    clear = other.clear;
    background = other.background;
    nearPlane = other.nearPlane;
    farPlane = other.farPlane;
    fieldOfView = other.fieldOfView;
    orthographic = other.orthographic;
    orthographicSize = other.orthographicSize;
    depth = other.depth;
    m_view = other.m_view;
    m_projection = other.m_projection;
}

Mat4 Camera::View() const {
    if (m_view) return *m_view;
    Mat4 back = glm::mat4_cast(glm::inverse(GetNode().Rotation()));
    // The node looks along +z but the view space along -z, so z is flipped last. From an unrotated
    // camera at z = -10 the world's origin lies at 10, then at -10.
    return glm::scale(Mat4(1), {1, 1, -1}) * glm::translate(back, -GetNode().Position());
}

Mat4 Camera::Projection() const {
    if (m_projection) return *m_projection;
    // The lower bounds keep the volume from having no height or depth, which would divide by zero.
    float height = std::max(orthographicSize, 1e-4f), width = height * Aspect();
    float far = std::max(farPlane, nearPlane + 1e-3f);
    if (orthographic) return glm::orthoRH_NO(-width, width, -height, height, nearPlane, far);
    float angle = glm::radians(std::clamp(fieldOfView, 1.0f, 179.0f));
    return glm::perspectiveRH_NO(angle, Aspect(), std::max(nearPlane, 1e-3f), far);
}

Mat4 Camera::ObliqueProjection(Vec4 plane) const {
    Mat4 projection = Projection();
    // The corner of the view that lies farthest behind the plane stays on the far plane.
    Vec4 corner = glm::inverse(projection) * Vec4(glm::sign(plane.x), glm::sign(plane.y), 1, 1);
    // The corner has a clip w of 1, so this scale makes its new z 2 - 1 = 1, the far plane. A
    // point on the plane gets 0 - w, the near one.
    Vec4 row = plane * (2.0f / glm::dot(plane, corner));
    for (int column = 0; column < 4; ++column) projection[column][2] = row[column] - projection[column][3];
    return projection;
}

const Camera::Matrices& Camera::Now() const {
    uint32_t place = GetNode().Changes();
    std::array<float, 7> settings{nearPlane,
                                  farPlane,
                                  fieldOfView,
                                  orthographic ? 1.0f : 0.0f,
                                  orthographicSize,
                                  Aspect(),
                                  static_cast<float>(PixelHeight())};
    if (!m_matrices || m_matrices->place != place || m_matrices->settings != settings ||
        m_matrices->ownView != m_view || m_matrices->ownProjection != m_projection) {
        Mat4 view = View();
        m_matrices = {place, settings, m_view, m_projection, view, Projection() * view};
    }
    return *m_matrices;
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
    const Matrices& now = Now();
    Vec4 at = now.viewProjection * Vec4(point, 1);
    float distance = -(now.view * Vec4(point, 1)).z;
    // In perspective w is 0 in the plane through the camera, where no screen place exists.
    if (at.w == 0) return {0, 0, distance};
    Vec2 place = (Vec2(at) / at.w + 1.0f) * 0.5f;
    return {place * Vec2(PixelWidth(), PixelHeight()), distance};
}

Vec3 Camera::ScreenToWorld(Vec3 point) const {
    // A point straight ahead at this distance gives the clip depth for either kind of projection.
    // At distance 0 in perspective all pixels meet in the camera's position, the last column of
    // the inverse view.
    Vec4 ahead = Projection() * Vec4(0, 0, -point.z, 1);
    if (std::abs(ahead.w) < 1e-6f) return Vec3(glm::inverse(Now().view)[3]);
    Vec2 place = Vec2(point) / Vec2(PixelWidth(), PixelHeight()) * 2.0f - 1.0f;
    Vec4 world = glm::inverse(Now().viewProjection) * Vec4(place, ahead.z / ahead.w, 1);
    return Vec3(world) / world.w;
}

Ray Camera::ScreenToRay(Vec2 point) const {
    // Two depths are needed because orthographic rays do not start in one common point.
    Vec3 from = ScreenToWorld({point, nearPlane}), to = ScreenToWorld({point, farPlane});
    return {from, Normalized(to - from)};
}

void Camera::Render() { Picture::Current().DrawCamera(*this); }

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Field<&Camera::cullingMask>()
        .Field<&Camera::clear>()
        .Field<&Camera::background>()
        .Field<&Camera::nearPlane>("near")
        .Field<&Camera::farPlane>("far")
        .Field<&Camera::fieldOfView>()
        .Field<&Camera::orthographic>()
        .Field<&Camera::orthographicSize>()
        .Field<&Camera::depth>()
        .Field<&Camera::target>()
        .Field<&Camera::targetSize>()
        .Method<&Camera::WorldToScreen>()
        .Method<&Camera::ScreenToWorld>()
        .Method<&Camera::Render>();
}

}  // namespace engine
