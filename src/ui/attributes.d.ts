declare module "vue" {
  /** What every component hands on to its root element. */
  interface AllowedComponentProps {
    id?: string;
    onClick?: (event: MouseEvent) => void;
  }
}

export {};
