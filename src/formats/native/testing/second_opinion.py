"""second_opinion.py CONVERT_PHOTO

Files made by layered_file.py go through the program, and what that saves is read here again: each side must
understand the other.
"""

import random
import struct
import subprocess
import sys
import tempfile
import unittest
from dataclasses import replace
from pathlib import Path

from layered_file import (BITMAP, CMYK, GREY, INDEXED, LAB, MULTICHANNEL, RGB, TRANSPARENCY, Image, Layer, Mask,
                          counted, read, shape, write, write_segments, write_sheets)

ROWS, COLUMNS = 37, 296
CANVAS = (0, 0, ROWS, COLUMNS)
dice = random.Random(7)


def noise(rect, depth=8):
    """Runs of all lengths. No 0 or 255, so that no edge of a layer or a mask is empty."""
    rows, length = shape(rect, depth)
    data = b""
    while len(data) < rows * length:
        data += bytes([dice.randint(1, 254)]) * dice.choice([1, 1, 1, 1, 2, 3, 9, 200])
    return data[:rows * length]


def flat(mode, count, depth=8, **more):
    return Image(ROWS, COLUMNS, mode, [noise(CANVAS, depth) for _ in range(count)], depth, **more)


def layer(name, rect, numbers=(TRANSPARENCY, 0, 1, 2), **more):
    return Layer(name, rect, {number: noise(rect) for number in numbers}, **more)


def mask(rect, flags=0):
    return Mask(rect, noise(rect), flags=flags)


def through_program(*files):
    with tempfile.TemporaryDirectory() as folder:
        sources = [Path(folder, f"source{number}.kqd") for number in range(len(files))]
        for source, data in zip(sources, files):
            source.write_bytes(data)
        target = Path(folder, "target.kqd")
        subprocess.run([convert_photo, sources[0], target], check=True, timeout=120)
        return read(target.read_bytes())


class SecondOpinion(unittest.TestCase):
    def expect_flat(self, saved, image):
        self.assertTrue(replace(saved, resources={}) == replace(image, resources={}), "the images differ")

    def expect_layers(self, saved, layers):
        self.assertEqual(len(saved.layers), len(layers))
        for got, wanted in zip(saved.layers, layers):
            self.assertEqual(replace(got, channels={}, mask=None), replace(wanted, channels={}, mask=None))
            self.assertTrue(got.channels == wanted.channels, f"the pixels of {wanted.name} differ")
            self.assertTrue(got.mask == wanted.mask, f"the mask of {wanted.name} differs")

    def test_flat_images_of_every_mode(self):
        for image in (flat(BITMAP, 1, 1), flat(GREY, 3), flat(GREY, 1, 16), flat(RGB, 4), flat(RGB, 3, 16),
                      flat(INDEXED, 1, color_table=dice.randbytes(768)), flat(CMYK, 4), flat(MULTICHANNEL, 2),
                      flat(LAB, 3)):
            for packed in {False, image.depth != 16}:
                with self.subTest(mode=image.mode, depth=image.depth, packed=packed):
                    self.expect_flat(through_program(write(image, packed)), image)

    def test_layers_with_all_that_they_have(self):
        ranges = bytes(value for entry in range(10) for value in (entry, 20 + entry, 200 + entry, 240 + entry))
        layers = [
            layer("Paper", CANVAS, (0, 1, 2)),
            layer("Café", (3, 10, 30, 280), mode=b"mul ", opacity=200, mask=mask((5, 5, 20, 100))),
            layer("Clipped", (0, 0, 9, 9), mode=b"scrn", grouped=True, ranges=ranges),
            layer("Beyond the canvas", (-8, -20, 50, 310), mode=b"over", mask=mask((-4, -4, 12, 300), flags=1)),
            layer("Hid", (30, 200, 31, 201), mode=b"diff", hidden=True, mask=mask(CANVAS, flags=6)),
            layer("A name of thirty-one characters", CANVAS, mode=b"colr", opacity=1),
            layer("Empty", (0, 0, 0, 0)),
        ]
        resources = {
            1006: counted("Sky") + counted("Sea"),
            1007: struct.pack(">6HBx6HBx", 0, 0, 65535, 0, 0, 30, 1, 0, 0, 0, 65535, 0, 70, 0),
            1011: bytes([1, 0, 1, 0, 1, 0, 1, 1]),
            1024: struct.pack(">H", 3),
            1026: struct.pack(">7H", 0, 2, 2, 0, 0, 0, 0),
        }
        resolution = struct.pack(">iH", 300 << 16, 2)
        image = flat(RGB, 5, layers=layers, resources={1005: resolution + bytes(10), **resources})
        for packed in (False, True):
            saved = through_program(write(image, packed))
            self.expect_layers(saved, layers)
            self.assertTrue(saved.channels[3:] == image.channels[3:], "the alpha channels differ")
            self.assertEqual({number: saved.resources.get(number) for number in resources}, resources)
            self.assertEqual((saved.resources[1005][:6], saved.resources[1005][8:14]), (resolution, resolution))

    def test_merged_transparency_and_adjustments_are_left_out(self):
        kept = [layer("One", (1, 1, 20, 20)), layer("Two", (4, 4, 30, 90))]
        adjustment = layer("Levels", CANVAS, trailer=b"7QIMlevl" + struct.pack(">I", 4) + bytes(4))
        image = flat(RGB, 5, layers=[kept[0], adjustment, kept[1]], first_alpha_is_transparency=True)
        saved = through_program(write(image, True))
        self.expect_layers(saved, kept)
        self.assertEqual(len(saved.channels), 4)

    def test_sheets_of_version_2(self):
        layers = [layer("", CANVAS, (0, 1, 2)), layer("", (2, 3, 9, 50), opacity=90),
                  layer("", (-5, -5, 20, 400), mode=b"scrn"), layer("", (1, 1, 4, 4), (0, 1, 2), mode=b"mul ")]
        # A sheet without transparency is opaque where it lies.
        wanted = layers[:3] + [replace(layers[3], channels={**layers[3].channels, TRANSPARENCY: b"\xff" * 9})]
        for packed in (False, True):
            saved = through_program(write_sheets(flat(RGB, 3, layers=layers), [0, 1, 10, 2], packed))
            saved.layers = [replace(each, name="") for each in saved.layers]
            self.expect_layers(saved, wanted)
            image = flat(GREY, 2)
            self.expect_flat(through_program(write_sheets(image, [], packed)), image)

    def test_an_image_in_several_files(self):
        image = flat(RGB, 3)
        for rows_in_each, packed in ((ROWS, False), (25, True), (3 * ROWS, True)):
            self.expect_flat(through_program(*write_segments(image, rows_in_each, packed)), image)


if __name__ == "__main__":
    convert_photo = sys.argv.pop(1)
    unittest.main()
