"""A second reader and writer of our own file format, which shares nothing with the program's.

Pixels are bytes, row after row. Rectangles are (top, left, bottom, right). The reader is strict: every length
must come out exactly, so that it notices what a forgiving reader would pass over.
"""

import struct
from dataclasses import dataclass, field
from itertools import groupby

BITMAP, GREY, INDEXED, RGB, CMYK, MULTICHANNEL, LAB = 0, 1, 2, 3, 4, 7, 9
TRANSPARENCY, MASK = -1, -2
FULL_RANGES = bytes([0, 0, 255, 255] * 10)


@dataclass
class Mask:
    rect: tuple
    pixels: bytes
    outside: int = 255
    flags: int = 0


@dataclass
class Layer:
    name: str
    rect: tuple
    channels: dict  # by id: TRANSPARENCY, 0, 1, ...
    mode: bytes = b"norm"
    opacity: int = 255
    grouped: bool = False
    hidden: bool = False
    ranges: bytes = FULL_RANGES
    mask: Mask = None
    trailer: bytes = b""


@dataclass
class Image:
    rows: int
    columns: int
    mode: int
    channels: list  # of the merged image, then the alpha channels
    depth: int = 8
    color_table: bytes = b""
    resources: dict = field(default_factory=dict)
    layers: list = field(default_factory=list)
    first_alpha_is_transparency: bool = False

    @property
    def rect(self):
        return (0, 0, self.rows, self.columns)


def shape(rect, depth=8):
    """Rows, and bytes in each."""
    top, left, bottom, right = rect
    return (bottom - top, ((right - left) * depth + 7) // 8) if bottom > top and right > left else (0, 0)


def split(data, length):
    return [data[at:at + length] for at in range(0, len(data), length)]


# Writing


def sized(data):
    return struct.pack(">I", len(data)) + data


def padded(data, multiple):
    return data + bytes(-len(data) % multiple)


def counted(text):
    return bytes([len(text)]) + text.encode("cp1252")


def pack_row(row):
    packed, loose = b"\x80", b""  # begins with the code that means nothing

    def literals(data):
        return b"".join(bytes([len(piece) - 1]) + piece for piece in split(data, 128))

    for _, equal in groupby(row):
        for run in split(bytes(equal), 128):
            if len(run) < 2:
                loose += run
            else:
                packed, loose = packed + literals(loose) + bytes([257 - len(run), run[0]]), b""
    return packed + literals(loose)


def coded(rows, packed):
    """The word that tells the packing, the lengths of packed rows, and each row."""
    if not packed or not rows:
        return [b"\0\0"] + rows
    rows = [pack_row(row) for row in rows]
    return [b"\0\1" + b"".join(struct.pack(">H", len(row)) for row in rows)] + rows


def rows_of(pixels, rect, depth=8):
    return split(pixels, shape(rect, depth)[1]) if pixels else []


def merged_rows(image):
    return [row for pixels in image.channels for row in rows_of(pixels, image.rect, image.depth)]


def head(image, signature=b"7QPS", version=1, reserved=bytes(6)):
    blocks = b"".join(b"7QIM" + struct.pack(">H", number) + b"\0\0" + padded(sized(data), 2)
                      for number, data in image.resources.items())
    fields = (version, reserved, len(image.channels), image.rows, image.columns, image.depth, image.mode)
    return signature + struct.pack(">H6sHIIHH", *fields) + sized(image.color_table) + sized(blocks)


def layer_section(image, packed):
    records = data = b""
    for layer in image.layers:
        planes = {number: rows_of(pixels, layer.rect) for number, pixels in layer.channels.items()}
        mask = b""
        if layer.mask:
            planes[MASK] = rows_of(layer.mask.pixels, layer.mask.rect)
            mask = struct.pack(">4iBBxx", *layer.mask.rect, layer.mask.outside, layer.mask.flags)
        records += struct.pack(">4iH", *layer.rect, len(planes))
        for number, rows in planes.items():
            plane = b"".join(coded(rows, packed))
            records += struct.pack(">hI", number, len(plane))
            data += plane
        records += b"7QIM" + layer.mode + struct.pack("BBBx", layer.opacity, layer.grouped, layer.hidden << 1)
        records += sized(sized(mask) + sized(layer.ranges) + padded(counted(layer.name), 4) + layer.trailer)
    count = -len(image.layers) if image.first_alpha_is_transparency else len(image.layers)
    return sized(padded(struct.pack(">h", count) + records + data, 2)) + sized(b"")


def write(image, packed):
    layers = layer_section(image, packed) if image.layers else b""
    return head(image) + sized(layers) + b"".join(coded(merged_rows(image), packed))


def write_sheets(image, kinds, packed):
    """Version 2. Each layer is a sheet of its kind; the image's own channels are not written."""
    colors = len([number for number in image.layers[0].channels if number >= 0]) if image.layers else 0
    records = b"".join(struct.pack(">HHI4i4x", kind, layer.opacity, (1 << colors) - 1, *layer.rect)
                       for kind, layer in zip(kinds, image.layers))
    file = head(image, version=2) + sized(sized(struct.pack(">H", len(kinds)) + records) if kinds else b"")
    sheets = [[row for number in sorted(layer.channels, key=lambda number: number % 256)
               for row in rows_of(layer.channels[number], layer.rect)] for layer in image.layers]
    for rows in sheets or [merged_rows(image)]:
        file = padded(file, 2) + b"".join(coded(rows, packed))
    return file


def write_segments(image, rows_in_each, packed):
    """A flat image in several files."""
    table, *rows = coded(merged_rows(image), packed)
    first, *others = [b"".join(piece) for piece in split(rows, rows_in_each)]
    set_id = 0x1234ABCD
    return [head(image, b"7QM1", reserved=struct.pack(">IH", set_id, 1)) + sized(b"") + table + first] + [
        b"7QM2" + struct.pack(">HIH", 1, set_id, number) + data for number, data in enumerate(others, 2)]


# Reading


class Reader:
    def __init__(self, data):
        self.data, self.at = data, 0

    def left(self):
        return len(self.data) - self.at

    def take(self, count):
        assert 0 <= count <= self.left(), "a length goes past the end"
        self.at += count
        return self.data[self.at - count:self.at]

    def fields(self, layout):
        return struct.unpack(">" + layout, self.take(struct.calcsize(">" + layout)))

    def sized(self):
        return self.take(*self.fields("I"))

    def name(self, multiple):
        text = self.take(*self.fields("B"))
        self.zeros(-(len(text) + 1) % multiple)
        return text.decode("cp1252")

    def zeros(self, count):
        assert not any(self.take(count)), "padding is not zero"

    def end(self):
        assert not self.left(), f"{self.left()} bytes are left over"


def unpack_row(data, length):
    reader, row = Reader(data), b""
    while reader.left():
        (code,) = reader.fields("b")
        if code != -128:
            row += reader.take(code + 1) if code >= 0 else reader.take(1) * (1 - code)
    assert len(row) == length, "a packed row has the wrong length"
    return row


def read_pixels(data, rows, length):
    reader = Reader(data)
    (packing,) = reader.fields("H")
    assert packing in (0, 1)
    if packing:
        pixels = b"".join(unpack_row(reader.take(size), length) for size in reader.fields(f"{rows}H"))
    else:
        pixels = reader.take(rows * length)
    reader.end()
    return pixels


def read_resources(reader):
    resources = {}
    while reader.left():
        kind, number = reader.fields("4sH")
        assert kind == b"7QIM" and number not in resources
        reader.name(2)
        resources[number] = reader.sized()
        reader.zeros(len(resources[number]) % 2)
    return resources


def read_layer_record(reader):
    *rect, count = reader.fields("4iH")
    lengths = [reader.fields("hI") for _ in range(count)]
    signature, mode, opacity, clipping, flags = reader.fields("4s4sBBBx")
    assert signature == b"7QIM"
    extra = Reader(reader.sized())
    mask, ranges = extra.sized(), extra.sized()
    layer = Layer(extra.name(4), tuple(rect), {}, mode, opacity, clipping == 1, bool(flags & 2), ranges)
    extra.end()
    if mask:
        *rect, outside, flags = struct.unpack(">4iBBxx", mask)
        layer.mask = Mask(tuple(rect), b"", outside, flags)
    return layer, lengths


def read_layers(section, image):
    reader = Reader(section.sized())
    (count,) = reader.fields("h")
    image.first_alpha_is_transparency = count < 0
    for layer, lengths in [read_layer_record(reader) for _ in range(abs(count))]:
        for number, length in lengths:
            if number == MASK:
                layer.mask.pixels = read_pixels(reader.take(length), *shape(layer.mask.rect))
            else:
                layer.channels[number] = read_pixels(reader.take(length), *shape(layer.rect))
        image.layers.append(layer)
    reader.zeros(reader.at % 2)
    reader.end()
    assert len(section.sized()) == (14 if any(layer.mask for layer in image.layers) else 0)
    section.end()


def read(data):
    reader = Reader(data)
    assert reader.fields("4sH6s") == (b"7QPS", 1, bytes(6))
    count, rows, columns, depth, mode = reader.fields("HIIHH")
    image = Image(rows, columns, mode, [], depth, reader.sized(), read_resources(Reader(reader.sized())))
    if section := reader.sized():
        read_layers(Reader(section), image)
    length = shape(image.rect, depth)[1]
    image.channels = split(read_pixels(reader.take(reader.left()), count * rows, length), rows * length)
    return image
