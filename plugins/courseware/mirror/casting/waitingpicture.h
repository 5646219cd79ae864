#pragma once

class QPainter;
class QRect;

// Until a screen is shared: logo and text, centred together.
void paintWaitingPicture(QPainter &painter, const QRect &area);
