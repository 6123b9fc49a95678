// A GroupBox in the image of a form: a frame or a line, cut where the caption stands, and the caption.
#include "engine/controls/control_members.h"
#include "engine/controls/image/form_image.h"
#include "engine/controls/labels/ozr_group_box.h"
#include "engine/display/print/image_draw_print.h"

namespace {

using svg::Truncate;
using namespace TitleSide;

constexpr int besideLine = 4; // between a line and a caption that does not cut it

class GroupBoxImage {
public:
    GroupBoxImage(const ImageTarget& target, OzrDisplayObjectBase& object);
    void Write();

private:
    int StartAlong(int from, int to) const;
    int StartUpwards() const;
    void PlaceCaption();

    void WriteFrame();
    plat::RECT FrameAroundCaption();
    void DefineGap(const plat::RECT& frame);
    void WriteHorizontalLine();
    void WriteVerticalLine();
    void WriteLines(std::initializer_list<std::pair<SvgPoint, SvgPoint>> lines);
    void WriteCaption();

    bool IsCut() const { return !title_.empty() && !isBeside_; }

    SvgWriter& writer_;
    OzrDisplayObjectBase& object_;
    const plat::RECT box_;
    const std::string title_, id_;
    const int border_, shape_, side_, align_;
    const int corner_;    // the room that it takes before the caption
    const bool isBeside_; // else the line runs through the caption
    const PrintedFont font_;
    const SvgFont measure_;
    const SvgTextExtent text_;

    plat::POINT anchor_; // the corner where the caption begins, above its letters
    int angle_ = 0;
    plat::RECT captionArea_;
    bool isCaptionTooLong_ = false;
};

GroupBoxImage::GroupBoxImage(const ImageTarget& target, OzrDisplayObjectBase& object)
    : writer_(target.writer),
      object_(object),
      box_(target.box),
      title_(object.ValueOf(DisplayId::Title).GetText()),
      id_(title_.empty() ? "" : writer_.MakeUniqueId(object.Name())),
      border_(object.IntegerOf(DisplayId::BorderStyle)),
      shape_(object.IntegerOf(ControlId::BoxStyle)),
      side_(object.IntegerOf(ControlId::TitlePosition)),
      align_(object.IntegerOf(ControlId::TitleAlign)),
      corner_(shape_ == BorderShape::Round ? 16 : 8),
      isBeside_(IsTitleBesideLine(border_)),
      font_(PrintedFont::Of(object)),
      measure_(font_.Measure()),
      text_(measure_.MeasureText(title_)),
      anchor_{box_.left, box_.top},
      captionArea_(box_) {}

void GroupBoxImage::Write() {
    PlaceCaption();
    if (shape_ == BorderShape::Box || shape_ == BorderShape::Round) WriteFrame();
    if (shape_ == BorderShape::HorizontalLine) WriteHorizontalLine();
    if (shape_ == BorderShape::VerticalLine) WriteVerticalLine();
    if (!title_.empty()) WriteCaption();
}

int GroupBoxImage::StartAlong(int from, int to) const {
    switch (align_) {
    case Align::Near: return from + corner_ + 2;
    case Align::Center: return Truncate((to - from - text_.width) * 0.5 + from);
    case Align::Far: return Truncate(to - text_.width - corner_ - 2);
    default: return from;
    }
}

int GroupBoxImage::StartUpwards() const {
    switch (align_) {
    case Align::Near: return box_.bottom - corner_ - 2;
    case Align::Center: return Truncate((box_.Height() + text_.width) * 0.5 + box_.top);
    case Align::Far: return Truncate(box_.top + corner_ + text_.width + 2);
    default: return box_.top;
    }
}

void GroupBoxImage::PlaceCaption() {
    const int across = StartAlong(box_.left, box_.right), down = StartAlong(box_.top, box_.bottom);
    if (shape_ == BorderShape::HorizontalLine) {
        const int beside =
            box_.Height() / 2 + (side_ == Bottom ? besideLine : Truncate(-text_.height - besideLine));
        anchor_ = {across,
                   isBeside_ ? box_.top + beside : Truncate((box_.Height() - text_.height) * 0.5 + box_.top)};
    } else if (side_ < Top || side_ > Right) {
        return;
    } else if (shape_ >= BorderShape::VerticalLine) {
        const double above = side_ == Right ? 1 : -1; // where the heads of the letters point
        const double x = isBeside_ ? box_.Width() / 2 + above * (text_.height + besideLine)
                                   : (box_.Width() + above * text_.height) * 0.5;
        anchor_ = {Truncate(box_.left + x), side_ == Right ? down : StartUpwards()};
        angle_ = side_ == Right ? 90 : 270;
    } else {
        const plat::POINT anchors[] = {{across, box_.top},
                                       {box_.left, StartUpwards()},
                                       {across, Truncate(box_.bottom - text_.height)},
                                       {box_.right, down}};
        anchor_ = anchors[side_ - Top];
        angle_ = side_ == Left ? 270 : side_ == Right ? 90 : 0;
    }
}

// The side with the caption moves inwards.
plat::RECT GroupBoxImage::FrameAroundCaption() {
    const double inset = isBeside_ ? text_.height : text_.height * 0.5;
    const auto [x, y] = anchor_;
    plat::RECT frame = box_, wanted{x, y, Truncate(x + text_.width), Truncate(y + text_.height)};
    switch (side_) {
    case Top: frame.top = Truncate(frame.top + inset); break;
    case Bottom: frame.bottom = Truncate(frame.bottom - inset); break;
    case Left:
        frame.left = Truncate(frame.left + inset);
        wanted = {x, Truncate(y - text_.width), Truncate(x + text_.height), y};
        break;
    case Right:
        frame.right = Truncate(frame.right - inset);
        wanted = {Truncate(x - text_.height), y, x, Truncate(y + text_.width)};
        break;
    default: return captionArea_ = {}, frame;
    }
    captionArea_ = angle_ ? plat::RECT{wanted.left, std::max(wanted.top, frame.top), wanted.right,
                                       std::min(wanted.bottom, frame.bottom)}
                          : plat::RECT{std::max(wanted.left, frame.left), wanted.top,
                                       std::min(wanted.right, frame.right), wanted.bottom};
    isCaptionTooLong_ = captionArea_ != wanted;
    return frame;
}

void GroupBoxImage::WriteFrame() {
    constexpr int radius = 20;
    const plat::RECT frame = FrameAroundCaption();
    if (frame.IsEmpty()) return;
    const bool isRound = shape_ == BorderShape::Round;
    const int size = isRound ? std::min({radius, frame.Width() / 2, frame.Height() / 2}) : 0;
    const double r = size, h = size / 2, left = frame.left, top = frame.top, right = frame.right,
                 bottom = frame.bottom;
    const std::array<SvgPoint, 4> corners[] = {
        {{{left, top + r}, {left, top + h}, {left + h, top}, {left + r, top}}},
        {{{right - r, top}, {right - h, top}, {right, top + h}, {right, top + r}}},
        {{{right, bottom - r}, {right, bottom - h}, {right - h, bottom}, {right - r, bottom}}},
        {{{left + r, bottom}, {left + h, bottom}, {left, bottom - h}, {left, bottom - r}}},
    };
    const bool hasGap = IsCut() && text_.width != 0 && text_.height != 0;
    writer_.BeginPath();
    writer_.SetPathDash(border_);
    writer_.PathMoveTo(corners[0][0].x, corners[0][0].y);
    for (size_t i = 0; i < std::size(corners); ++i) {
        if (isRound) writer_.PathCurveTo(corners[i], false);
        const SvgPoint next = corners[(i + 1) % std::size(corners)][0];
        writer_.PathLineTo(next.x, next.y);
    }
    if (hasGap) writer_.SetPathClip(id_);
    writer_.EndPath(title_.empty());
    writer_.AppendLine(writer_.GetPathData());
    if (hasGap) DefineGap(frame);
}

// All around the frame, but for a hole that runs the other way.
void GroupBoxImage::DefineGap(const plat::RECT& frame) {
    const auto beyond = [&](int side) { return side == side_ ? (Truncate(text_.height) + 1) / 2 - 1 : 3; };
    const auto addCorners = [&](int fromX, int top, int toX, int bottom) {
        writer_.PathMoveTo(fromX, top);
        writer_.PathLineTo(toX, top);
        writer_.PathLineTo(toX, bottom);
        writer_.PathLineTo(fromX, bottom);
    };
    writer_.BeginPath();
    addCorners(frame.left - beyond(Left), frame.top - beyond(Top), frame.right + beyond(Right),
               frame.bottom + beyond(Bottom));
    writer_.ClosePath(true);
    addCorners(captionArea_.right, captionArea_.top, captionArea_.left, captionArea_.bottom);
    writer_.ClosePath(false);
    writer_.AppendDefinition("\t<clipPath id=\"id_nm" + id_ + "\">\n\t\t" + writer_.GetPathData() +
                             "\n\t</clipPath>\n");
}

void GroupBoxImage::WriteHorizontalLine() {
    const double y = box_.top + box_.Height() / 2, left = box_.left, right = box_.right, x = anchor_.x;
    isCaptionTooLong_ = box_.Width() < text_.width;
    if (box_.Width() > text_.width && IsCut())
        return WriteLines({{{left, y}, {x, y}}, {{x + text_.width, y}, {right, y}}});
    if (box_.Width() > text_.width) return WriteLines({{{left, y}, {right, y}}});
    if (align_ == Align::Near) WriteLines({{{left, y}, {std::min(right, left + corner_ - 2), y}}});
    if (align_ == Align::Far) WriteLines({{{std::max(left, right - corner_ - 2), y}, {right, y}}});
}

void GroupBoxImage::WriteVerticalLine() {
    const double x = box_.left + box_.Width() / 2, top = box_.top, bottom = box_.bottom;
    const double gap = side_ == Right ? anchor_.y : anchor_.y - text_.width;
    isCaptionTooLong_ = box_.Height() < text_.width;
    if (box_.Height() > text_.width && IsCut())
        return WriteLines({{{x, top}, {x, gap}}, {{x, gap + text_.width}, {x, bottom}}});
    if (box_.Height() > text_.width) return WriteLines({{{x, top}, {x, bottom}}});
    if (align_ == (side_ == Right ? Align::Far : Align::Near))
        return WriteLines({{{x, bottom}, {x, std::max(top, bottom - corner_ - 2)}}});
    if (align_ != Align::Center) WriteLines({{{x, top}, {x, std::min(bottom, top + corner_ - 2)}}});
}

void GroupBoxImage::WriteLines(std::initializer_list<std::pair<SvgPoint, SvgPoint>> lines) {
    writer_.BeginPath();
    for (const auto& [from, to] : lines) {
        writer_.PathMoveTo(from.x, from.y);
        writer_.PathLineTo(to.x, to.y);
    }
    writer_.SetPathDash(border_);
    writer_.EndPath(false);
    writer_.AppendLine(writer_.GetPathData());
}

// The clip is the group's: that of a turned text would turn with it.
void GroupBoxImage::WriteCaption() {
    const bool passesBox = box_.Height() < captionArea_.Height() || box_.Width() < captionArea_.Width();
    const bool isClipped = isCaptionTooLong_ || passesBox;
    const std::string clip =
        isClipped ? writer_.DefineClip("id_t" + id_, isCaptionTooLong_ ? captionArea_ : box_) : "";
    const int color = object_.IntegerOf(DisplayId::FgColor), ascent = measure_.GetTextMetrics().ascent;
    const std::string style = "style=\"alignment-baseline:baseline;fill:" +
                              FormatSvgColor(color ? object_.GetPaletteColor(color) : 0) + ";stroke:none;" +
                              font_.Style();
    const std::string rest = std::string("\"") + svgKeepsBlanks + ">" + EscapeSvgText(title_) + "</text>\n";
    if (!angle_)
        return writer_.AppendLine("<text " + FormatSvgPosition(anchor_.x, anchor_.y + ascent) + " " + style +
                                  clip + rest);
    if (isClipped) writer_.OpenGroup(clip);
    writer_.AppendLine("<g transform=\"translate(" +
                       FormatSvgInteger(anchor_.x + (side_ == Right ? -ascent : ascent)) + ", " +
                       FormatSvgInteger(anchor_.y) + ")\" >\n<g transform=\"rotate(" +
                       FormatSvgInteger(angle_) + ")\">\n<text " + style + rest + "</g></g>\n");
    if (isClipped) writer_.CloseGroup();
}

} // namespace

bool WriteGroupBoxSvg(const ImageTarget& target, OzrDisplayObjectBase& box) {
    if (!target.box.IsEmpty()) GroupBoxImage(target, box).Write();
    return true;
}
