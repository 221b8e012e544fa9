/*
 * Holds the contents of the status line and repaints it when one of them really changes. The
 * setters all pass through Change(), so frequent calls with the same value cost no drawing.
 */
#pragma once

#include <optional>

#include <QWidget>

namespace platform::qt {

// The bottom line of the frame: a text on the left; on the right some information, or progress.
class StatusLine : public QWidget {
public:
  static constexpr int kHeight = 25;

  struct Progress {
    QString title;
    // Without a number the title stands alone and no bar is drawn.
    std::optional<int> percent;

    bool operator==(const Progress&) const = default;
  };

  explicit StatusLine(QWidget* parent);

  void SetText(const QString& text) { Change(text_, text); }
  // Information set during progress is kept and appears when the progress ends.
  void SetInfo(const QString& info) { Change(info_, info); }
  void SetProgress(const std::optional<Progress>& progress) { Change(progress_, progress); }

protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

private:
  template <typename Value>
  void Change(Value& member, const Value& value) {
    if (member == value) return;
    member = value;
    // Must follow the assignment, because RightText() reads the members.
    setAccessibleName(text_ + '\n' + RightText());
    update();
  }

  QString RightText() const;
  QRect RightTextRect() const;
  void PaintBar(QPainter& painter, const QRect& bar) const;

  QString text_;
  QString info_;
  std::optional<Progress> progress_;
};

}  // namespace platform::qt
