/*
 * Draws a robot as a function of one number, the seconds. poseAt turns them into a pose, and paint
 * hands that same pose to three functions from back to front: arms and antennas, then body, then
 * feet. No movement is carried from frame to frame, so the moments can be painted in any order. A
 * change of the seconds asks for a new painting, and onlyBreathes compares two poses to learn
 * whether the eyes are at rest.
 */
#include "ui/greeting/Mascot.h"

#include <QPainter>
#include <QPainterPath>

#include <numbers>

// All measures are units of a square drawing of this size.
static constexpr double drawingSize = 512;

static constexpr QColor limbColor(8, 107, 188);
static constexpr QColor shellColor(50, 145, 245);
static constexpr QColor faceColor(255, 254, 247);
static constexpr QColor eyeColor(11, 32, 65);

namespace {
struct Pose
{
    /// From -1 to 1 and back, in three seconds and in half of that.
    double wave;
    double quickWave;
    /// How far the eyes look to the right.
    double glance;
    /// 1 when the eyes are closed.
    double blink;

    // A factor for heights, between 0.988 and 1.012. The bob is an offset instead, of up to 4
    // units either way.
    double breath() const { return 1 + 0.012 * wave; }
    double bob() const { return 4 * wave; }
};

struct Outlines
{
    QPainterPath shell{{90, 268}};
    QPainterPath face{{120, 231}};
    QPainterPath smile{{232, 243}};
    QPainterPath bolt{{261, 326}};

    Outlines()
    {
        shell.cubicTo(90, 136, 139, 88, 256, 88);
        shell.cubicTo(373, 88, 422, 136, 422, 268);
        shell.cubicTo(422, 392, 372, 427, 256, 427);
        shell.cubicTo(140, 427, 90, 392, 90, 268);

        face.cubicTo(120, 166, 164, 140, 256, 140);
        face.cubicTo(348, 140, 392, 166, 392, 231);
        face.cubicTo(392, 295, 345, 307, 256, 307);
        face.cubicTo(167, 307, 120, 295, 120, 231);

        smile.cubicTo(247, 248, 266, 248, 280, 243);
        smile.cubicTo(286, 241, 290, 249, 284, 253);
        smile.cubicTo(267, 265, 244, 265, 228, 253);
        smile.cubicTo(222, 249, 226, 241, 232, 243);

        bolt.cubicTo(266, 321, 273, 325, 270, 332);
        bolt.lineTo(261, 352);
        bolt.lineTo(276, 352);
        bolt.cubicTo(282, 352, 283, 357, 278, 362);
        bolt.lineTo(251, 391);
        bolt.cubicTo(247, 395, 239, 392, 242, 385);
        bolt.lineTo(250, 364);
        bolt.lineTo(235, 364);
        bolt.cubicTo(230, 364, 229, 359, 233, 355);
        bolt.closeSubpath();
    }
};
}

// Rises smoothly from 0 to 1 after `from`, and has fallen again at `to`.
static double pulse(double time, double from, double to, double slope)
{
    // Clamped first, because the cubic leaves the range from 0 to 1 outside it. It is flat at both
    // ends, so movements start and stop without a jerk.
    const auto smooth = [](double x) {
        x = std::clamp(x, 0.0, 1.0);
        return x * x * (3 - 2 * x);
    };
    // Exactly 0 outside the two times. It reaches 1 only if they are at least two slopes apart:
    // from 2 to 3.1 with a slope of 0.32 it stays at 1 between 2.32 and 2.78.
    return smooth((time - from) / slope) * smooth((to - time) / slope);
}

static Pose poseAt(double seconds)
{
    // The wave fits four times into twelve seconds, so the loop closes without a jump. Times below
    // 0 count as 0.
    const double inLoop = std::fmod(std::max(seconds, 0.0), 12);
    const double inHalf = std::fmod(inLoop, 6);
    const double angle = 2 * std::numbers::pi * inLoop / 3;
    return {.wave = std::sin(angle),
        .quickWave = std::sin(2 * angle),
        .glance = (inLoop < 6 ? 18 : -18) * pulse(inHalf, 2, 3.1, 0.32),
        .blink = pulse(inHalf, 4.8, 5.08, 0.12)};
}

static void drawCapsule(QPainter *painter, const QColor &color, QPointF centre, QSizeF size, double radians = 0)
{
    painter->save();
    painter->translate(centre);
    painter->rotate(qRadiansToDegrees(radians));
    painter->setBrush(color);
    // Half of the shorter side rounds the ends in both directions. A closed eye is 34.08 wide and
    // 8.16 high, and so becomes a lying capsule.
    const double radius = std::min(size.width(), size.height()) / 2;
    painter->drawRoundedRect(QRectF({-size.width() / 2, -size.height() / 2}, size), radius, radius);
    painter->restore();
}

static void drawArmsAndAntennas(QPainter *painter, const Pose &pose)
{
    // The side mirrors places and angles about the middle, x = 256.
    for (const int side : {-1, 1}) {
        drawCapsule(
            painter, limbColor, {256.0 + side * 155, 313 + pose.bob()}, {72, 130 * pose.breath()}, -side * 0.54);
        drawCapsule(painter, limbColor, {256.0 + side * 43, 88 + pose.bob() + side * 4 * pose.quickWave},
            {41, 96 * pose.breath()});
    }
}

static void drawBody(QPainter *painter, const Pose &pose)
{
    // Built at the first painting and then shared, since the paths do not depend on the pose.
    static const Outlines outlines;
    painter->save();
    // Scaling alone would move the body away from y = 0. The second term holds the middle of the
    // shell in place: 257.5 * 1.012 - 0.012 * 257.5 is 257.5 again.
    painter->translate(0, pose.bob() + (1 - pose.breath()) * 257.5);
    painter->scale(1, pose.breath());
    painter->fillPath(outlines.shell, shellColor);
    painter->fillPath(outlines.face, faceColor);
    painter->fillPath(outlines.bolt, Qt::white);
    // From here on everything follows the glance: the eyes and the smile, but not the face around
    // them.
    painter->translate(pose.glance, 0);
    for (const double x : {208, 304})
        drawCapsule(painter, eyeColor, {x, 213}, {24 * (1 + 0.42 * pose.blink), 51 * (1 - 0.84 * pose.blink)});
    painter->fillPath(outlines.smile, limbColor);
    painter->restore();
}

static void drawFeet(QPainter *painter, const Pose &pose)
{
    // Without the bob the feet keep their place while the body moves, and only tilt.
    for (const int side : {-1, 1})
        drawCapsule(painter, limbColor, {256.0 + side * 89, 408}, {89, 123}, side * (0.43 + 0.06 * pose.wave));
}

Mascot::Mascot()
{
    setAntialiasing(true);
    connect(this, &Mascot::secondsChanged, this, [this] { update(); });
}

bool Mascot::onlyBreathes() const
{
    // Comparing doubles exactly works here, because a pulse is exactly 0 at rest and exactly 1
    // while it holds. So a glance that is held also counts as rest.
    const Pose now = poseAt(m_seconds), soon = poseAt(m_seconds + 0.05);
    return now.glance == soon.glance && now.blink == soon.blink;
}

void Mascot::paint(QPainter *painter)
{
    const Pose pose = poseAt(m_seconds);
    painter->setPen(Qt::NoPen);
    painter->scale(width() / drawingSize, height() / drawingSize);
    drawArmsAndAntennas(painter, pose);
    drawBody(painter, pose);
    drawFeet(painter, pose);
}
