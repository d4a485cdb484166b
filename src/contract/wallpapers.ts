export interface WallpaperSettings {
  /** Pixels. */
  blur: number;
  /** The share of black over the photo, 0 to 1. */
  dim: number;
  /** Percent. */
  brightness: number;
}

/** How one conversation looks to one of its members. A photo wins over a preset. */
export interface DialogWallpaper {
  preset: string | null;
  imageUrl: string | null;
  settings: WallpaperSettings | null;
}

/** What is absent stays as it is. */
export interface WallpaperChange extends Partial<DialogWallpaper> {
  applyToBothSides: boolean;
}
